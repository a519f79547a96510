import QtQuick

Rectangle {
    id: hello

    required property var screen

    color: "black"
    clip: true

    component Line: Label {
        property real away

        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        transform: Translate {
            y: hello.screen.isEraseOut ? away : hello.screen.isJumping ? -25 : 0
            Behavior on y {
                NumberAnimation {
                    duration: hello.screen.isEraseOut ? 300 : 500
                    easing.type: hello.screen.isEraseOut ? Easing.InBack : Easing.InOutQuad
                }
            }
        }
    }

    Column {
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width
        spacing: 8

        Line { text: "HELLO"; size: 100; away: -500 }
        Line { text: "Let’s Setup your Device"; size: 26; away: -700 }
    }

    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        y: hello.height - (hello.screen.showBar ? 50 : 0)
        width: 550
        height: 10
        radius: 3
        color: Colors.accentOrange
        Behavior on y { NumberAnimation { duration: 450; easing.type: Easing.OutQuad } }
    }
}
