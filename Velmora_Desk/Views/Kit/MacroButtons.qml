import QtQuick

// The two buttons below a macro's form. A click on them leaves the keyboard where it is.
Row {
    id: row

    property real buttonWidth: 160
    property real buttonHeight: 36
    property alias acceptText: accept.text
    signal discarded
    signal accepted

    Capsule { text: "Discard macro"; fill: "white"; picture: "close_macro"; onClicked: row.discarded() }
    Capsule { id: accept; fill: Colors.accentOrange; picture: "enter_macro"; onClicked: row.accepted() }

    component Capsule: Pressable {
        id: capsule

        property color fill
        property alias picture: icon.name

        width: row.buttonWidth
        height: row.buttonHeight
        radius: 18
        focusPolicy: Qt.TabFocus
        ringGap: 5

        background: Rectangle { radius: capsule.radius; color: capsule.fill }

        Picture { id: icon; anchors.centerIn: parent; width: 18; height: 13 }
    }
}
