import QtQuick

// Turns while something is being worked on.
Picture {
    name: "circle_loader"
    width: 100
    height: 100
    rotation: turn.phase * 360

    Endless { id: turn; duration: 600 }
}
