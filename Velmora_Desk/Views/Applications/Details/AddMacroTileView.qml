import QtQuick

// Opens the form of a new macro, and closes it.
Pressable {
    id: tile

    property bool isActive

    width: 85
    height: 85
    radius: 15
    text: "Create macro"

    background: Rectangle {
        radius: tile.radius
        color: tile.hovered ? "black" : "transparent"
        border.color: tile.isActive ? Colors.toggleOnOrange : "white"
    }

    Picture {
        anchors.centerIn: parent
        width: 26
        height: 26
        name: "plus"
        rotation: tile.isActive ? 45 : 0
        Behavior on rotation { NumberAnimation { duration: 200; easing.type: Easing.InOutQuad } }
    }
}
