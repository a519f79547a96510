import QtQuick

// An application that can be added. The first of a section brings the section's title with it.
FocusScope {
    id: row

    required property var entry
    signal addClicked

    height: ground.y + ground.height

    Label {
        id: title
        x: 24
        y: row.entry.isOther ? 30 : 20
        visible: row.entry.isFirst
        text: row.entry.isOther ? "Other Applications" : "Supported Applications"
        size: 20
        color: "black"
    }
    Rectangle {
        id: ground
        x: 16
        y: row.entry.isFirst ? Math.round(title.y + title.height + 16) : 0
        width: row.width - 2 * x
        height: 60
        radius: 12
        color: "#F5F5F5"

        // Only the section as a whole has round corners.
        Rectangle {
            anchors { fill: parent; topMargin: row.entry.isFirst ? ground.radius : 0; bottomMargin: row.entry.isLast ? ground.radius : 0 }
            color: ground.color
        }
        Item {
            id: icon
            x: 24
            anchors.verticalCenter: parent.verticalCenter
            width: 35
            height: 35

            Picture { anchors.fill: parent; name: row.entry.isOther ? "" : row.entry.iconName }
            Loader { active: row.entry.isOther; sourceComponent: AsyncAppIconView { iconName: row.entry.iconName } }
        }
        Label {
            anchors { left: icon.right; right: button.left; margins: 12; verticalCenter: parent.verticalCenter }
            text: row.entry.name
            size: 13
            color: "black"
            horizontalAlignment: Text.AlignLeft
            elide: Text.ElideRight
        }
        Pressable {
            id: button
            anchors { right: parent.right; rightMargin: 24; verticalCenter: parent.verticalCenter }
            width: 80
            height: 27
            focus: true
            focusPolicy: Qt.NoFocus // the list hands the keyboard on
            enabled: !row.entry.isAdded
            text: row.entry.isAdded ? "Added" : "Add"
            Accessible.name: text + " " + row.entry.name
            onClicked: row.addClicked()

            background: Rectangle {
                radius: 6
                color: row.entry.isAdded ? Colors.dialogGray : button.hovered ? Colors.dialogAccentOrange : "#D9D9D9"
            }

            Label { anchors.centerIn: parent; text: button.text; size: 12; color: row.entry.isAdded ? "white" : "black" }
        }
        Rectangle { x: 18; anchors.bottom: parent.bottom; width: parent.width - 2 * x; height: Metrics.line; visible: !row.entry.isLast; color: "#484C4F"; opacity: 0.4 }
        Rectangle { anchors.fill: parent; visible: row.activeFocus; radius: ground.radius; color: "transparent"; border { color: Colors.accentOrange; width: 2 } }
    }
}
