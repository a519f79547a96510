import QtQuick

// Covers its parent while `shown`; comes from below and leaves that way.
Item {
    property bool shown: false

    width: parent.width
    height: parent.height
    y: shown ? 0 : height
    visible: y < height
    enabled: shown
    Behavior on y { NumberAnimation { duration: Metrics.animation; easing.type: Easing.InOutQuad } }

    MouseArea { anchors.fill: parent; hoverEnabled: true } // nothing below gets the pointer
}
