import QtQuick

// A picture to click. `text` is not shown; it is what a screen reader says.
Pressable {
    property alias picture: picture.name

    radius: height / 4
    scale: down ? 0.94 : hovered ? 1.04 : 1
    Behavior on scale { NumberAnimation { duration: 120; easing.type: Easing.OutQuad } }

    contentItem: Picture { id: picture }
}
