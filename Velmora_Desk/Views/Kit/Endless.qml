import QtQuick
import Velmora

// Drives a motion that has no end: `phase` goes from 0 to 1 again and again, for as long as this item is seen. Where the
// processor has to draw the whole window for every picture, it moves in a few steps a second.
//
//     rotation: turn.phase * 360
//     Endless { id: turn; duration: 600 }
Item {
    id: endless

    required property int duration // of one round, in milliseconds
    property real phase

    readonly property bool isSeen: visible && Window.window !== null && Window.visibility !== Window.Hidden
                                   && Window.visibility !== Window.Minimized

    NumberAnimation on phase {
        running: endless.isSeen && Graphics.hasCard
        from: 0
        to: 1
        duration: endless.duration
        loops: Animation.Infinite
    }
    Timer {
        running: endless.isSeen && !Graphics.hasCard
        interval: 140
        repeat: true
        // Larger steps would not be seen as a motion: a short round takes longer.
        onTriggered: endless.phase = (endless.phase + Math.min(interval / endless.duration, 1 / 8)) % 1
    }
}
