import QtQuick

Pressable {
    id: button

    implicitWidth: 34
    implicitHeight: 34
    radius: width / 2
    text: "Close"

    background: Rectangle {
        radius: button.radius
        color: button.down ? Qt.darker(Colors.closeRed, 1.2) : Colors.closeRed
    }

    Picture { anchors.fill: parent; name: "close_dialogue" }
}
