pragma Singleton
import QtQuick

// The measures that every screen shares.
QtObject {
    // The window and everything in it have their smaller size.
    property bool isFourteenInchDisplay: false

    // Where a smaller screen gets a smaller picture, a line needs more than one of the design's pixels to be seen.
    property real line: 1

    readonly property real spacing: 8
    readonly property real padding: 16
    readonly property real gap: 24 // between panels, and around them
    readonly property int animation: 350

    function pick(small, large) { return isFourteenInchDisplay ? small : large }
}
