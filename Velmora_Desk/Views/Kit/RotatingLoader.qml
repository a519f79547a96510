import QtQuick

// Something is being worked on.
Picture {
    name: "circle_loader"
    width: 100
    height: 100

    RotationAnimator on rotation {
        running: visible
        from: 0
        to: 360
        duration: 600
        loops: Animation.Infinite
    }
}
