import QtQuick

// Two discs that breathe against each other and send out a ripple, every 1.2 seconds.
Item {
    id: emblem

    property real baseSize
    property real coreSize
    property real rippleSize
    property real coreSwell

    // The discs swell for 0.7 s and settle in the last 0.35 s. The ripple leaves at 0.65 s and takes 0.7 s.
    readonly property real time: beat.phase * 1.2
    readonly property real swell: smoothly(time / 0.7) - smoothly((time - 0.85) / 0.35)
    readonly property real spread: 1 - Math.pow(1 - Math.min((time + 0.55) % 1.2 / 0.7, 1), 2)

    function smoothly(part) { return (1 - Math.cos(Math.PI * Math.min(Math.max(part, 0), 1))) / 2 }

    Endless { id: beat; duration: 1200 }

    Rectangle {
        anchors.centerIn: parent
        width: emblem.rippleSize
        height: width
        radius: width / 2
        color: "#FF4F28"
        scale: 1 + 5 * emblem.spread
        opacity: 0.65 * (1 - emblem.spread)
    }
    Picture {
        anchors.centerIn: parent
        width: emblem.baseSize
        height: width
        name: "bluetooth_base"
        scale: 1 - 0.8 * emblem.swell
    }
    Picture {
        anchors.centerIn: parent
        width: emblem.coreSize
        height: width
        sourceSize: Qt.size(width * emblem.coreSwell, height * emblem.coreSwell)
        name: "bluetooth_base2"
        scale: 1 + (emblem.coreSwell - 1) * emblem.swell
    }
}
