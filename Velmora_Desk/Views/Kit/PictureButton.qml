import QtQuick
import QtQuick.Templates as T

// A picture to click. `text` is not shown; it is what a screen reader says.
T.Button {
    id: button

    property alias picture: picture.name

    hoverEnabled: true
    scale: down ? 0.94 : hovered ? 1.04 : 1
    Behavior on scale { NumberAnimation { duration: 120; easing.type: Easing.OutQuad } }
    Keys.onReturnPressed: clicked()

    background: Rectangle {
        radius: height / 4
        color: "transparent"
        border { color: "white"; width: button.visualFocus ? 2 : 0 }
    }
    contentItem: Picture { id: picture }
}
