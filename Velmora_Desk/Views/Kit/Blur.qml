import QtQuick
import Qt5Compat.GraphicalEffects

// The effect of a layer that lies behind a `Modal`. It is drawn and blurred at half its size, which looks the same and
// takes a fraction of the time where there is no graphics card.
Item {
    id: blur

    property alias source: half.source

    Binding { target: blur.source; property: "textureSize"; value: Qt.size(half.width, half.height) }
    Binding { target: blur.source; property: "smooth"; value: true }
    FastBlur {
        id: half
        width: blur.width / 2
        height: blur.height / 2
        scale: 2
        transformOrigin: Item.TopLeft
        radius: 28
        cached: true
    }
}
