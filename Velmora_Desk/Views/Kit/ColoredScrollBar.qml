import QtQuick
import QtQuick.Templates as T

// A thin orange knob without a track: `ScrollBar.vertical: ColoredScrollBar {}` in any list.
T.ScrollBar {
    id: bar

    property color color: Colors.menuHighlightOrange

    // By itself it loses its edge when its view grows in several steps, as in a window that is opened again.
    anchors.right: parent?.right
    implicitWidth: 10
    visible: size < 1
    minimumSize: 0.1

    contentItem: Item {
        implicitWidth: 5

        Rectangle {
            x: (parent.width - width) / 2
            width: 5
            height: parent.height
            radius: 2.5
            color: bar.color
        }
    }
}
