import QtQuick

// Shows the keys that are being recorded. Whoever records them hears the click that asks for it.
Pressable {
    id: box

    property string keys
    property bool isRecording: false
    property string placeholder: "ENTER KEYSTROKES"
    signal cleared

    implicitWidth: 340
    implicitHeight: 50
    radius: 12
    text: placeholder
    Accessible.description: keys

    HoverHandler { cursorShape: Qt.IBeamCursor }

    background: Rectangle {
        radius: box.radius
        color: "transparent"
        border { color: box.isRecording ? Colors.toggleOnOrange : "white"; width: 1 }
    }
    contentItem: Item {
        Row {
            anchors.centerIn: parent
            spacing: 3

            Label {
                anchors.verticalCenter: parent.verticalCenter
                width: Math.min(implicitWidth, box.width - 70)
                text: box.keys || (box.isRecording ? "" : box.placeholder)
                elide: Text.ElideRight
                Accessible.ignored: !box.keys
            }
            Rectangle {
                id: caret
                width: 1.5
                height: 18
                visible: box.isRecording
                onVisibleChanged: opacity = 1

                Timer { interval: 530; repeat: true; running: caret.visible; onTriggered: caret.opacity = 1 - caret.opacity }
            }
        }
        PictureButton {
            anchors { right: parent.right; rightMargin: 6; verticalCenter: parent.verticalCenter }
            width: 26
            height: 26
            padding: 4
            visible: box.keys
            picture: "clear_icon"
            text: "Clear"
            onClicked: box.cleared()
        }
    }
}
