import QtQuick

// The dark glass that a widget stands on: a card, or with `isDisc` the disc of one cell. On the grid, the wallpaper
// behind it is blurred.
Rectangle {
    property var entry
    property bool isDisc: false

    width: isDisc ? 80 : 210
    height: isDisc ? 80 : 210
    radius: isDisc ? 40 : 28
    border { color: "#40A0A0A0"; width: 1.5 }
    gradient: Gradient {
        GradientStop { position: 0; color: "#8A2C2C32" }
        GradientStop { position: 1; color: "#A60C0C10" }
    }
}
