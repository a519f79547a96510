import QtQuick
import Qt5Compat.GraphicalEffects

// A wallpaper that fills a square with round corners.
Image {
    id: picture

    property real radius: 20

    sourceSize: Qt.size(448, 448) // the same wherever it is shown, so that it is read once
    fillMode: Image.PreserveAspectCrop
    asynchronous: true
    mipmap: true
    layer.enabled: true
    layer.smooth: true
    layer.effect: OpacityMask {
        maskSource: Rectangle { width: picture.width; height: picture.height; radius: picture.radius }
    }
}
