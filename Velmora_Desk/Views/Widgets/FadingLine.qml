import QtQuick

// A thin line that fades towards both of its ends.
Rectangle {
    id: line

    width: Metrics.line
    height: Metrics.line
    gradient: Gradient {
        orientation: line.width > line.height ? Gradient.Horizontal : Gradient.Vertical
        GradientStop { position: 0; color: "#00FFFFFF" }
        GradientStop { position: 0.5; color: "#4DFFFFFF" }
        GradientStop { position: 1; color: "#00FFFFFF" }
    }
}
