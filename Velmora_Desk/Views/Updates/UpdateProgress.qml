import QtQuick

// A progress bar with its percentage. While `value` is negative, it only shows that something is going on.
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
            readonly property real swing: (1 - Math.cos(2 * Math.PI * round.phase)) / 2

            x: progress.isKnown ? 0 : swing * (track.width - width)
            width: track.width * (progress.isKnown ? progress.value : 0.25)
            height: track.height
            radius: track.radius

            Endless { id: round; duration: 1800; visible: !progress.isKnown }
        }
    }
    Label { visible: progress.isKnown; opacity: 0.9; text: Math.floor(progress.value * 100) + "%"; size: 12 }
}
