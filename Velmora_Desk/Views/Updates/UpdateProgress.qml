import QtQuick

// A bar with its percentage; while `value` is negative, one that only shows that something goes on.
Column {
    id: progress

    property real value: -1
    readonly property bool isKnown: value >= 0

    topPadding: 10
    spacing: 8

    Rectangle {
        id: track
        width: parent.width
        height: 6
        radius: 3
        color: "#4DFFFFFF"
        Accessible.role: Accessible.ProgressBar
        Accessible.name: "Progress"

        Rectangle {
            property real swing

            x: progress.isKnown ? 0 : swing * (track.width - width)
            width: track.width * (progress.isKnown ? progress.value : 0.25)
            height: track.height
            radius: track.radius

            SequentialAnimation on swing {
                running: progress.visible && !progress.isKnown && progress.Window.visibility !== Window.Hidden
                loops: Animation.Infinite
                NumberAnimation { to: 1; duration: 900; easing.type: Easing.InOutQuad }
                NumberAnimation { to: 0; duration: 900; easing.type: Easing.InOutQuad }
            }
        }
    }
    Label { visible: progress.isKnown; opacity: 0.9; text: Math.floor(progress.value * 100) + "%"; size: 12 }
}
