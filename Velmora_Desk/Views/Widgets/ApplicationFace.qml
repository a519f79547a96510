import QtQuick
import Qt5Compat.GraphicalEffects

// The icon of an application: pale and out of focus when this computer doesn't have it.
Image {
    required property var entry
    property real side: 70

    width: side
    height: side
    source: entry.picture
    sourceSize: Qt.size(128, 128)
    fillMode: Image.PreserveAspectFit
    mipmap: true
    opacity: entry.isDimmed ? 0.45 : 1
    layer { enabled: entry.isDimmed; effect: FastBlur { radius: 8; transparentBorder: true } }
}
