import QtQuick

// The wide black button of a coloured card.
Pressable {
    id: button

    property real size: 17

    implicitHeight: 72
    radius: 24

    background: Rectangle {
        radius: button.radius
        color: button.down ? "#1E1E1E" : "black"
        border { color: "white"; width: button.hovered ? 1.5 : 0 }
    }
    contentItem: Item {
        Label { anchors.centerIn: parent; text: button.text; size: button.size }
    }
}
