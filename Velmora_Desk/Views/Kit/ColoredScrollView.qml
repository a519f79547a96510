import QtQuick
import QtQuick.Templates as T

// Content that may be higher than its place. Inside another one, it hands the wheel on to that when it has come to its
// own end; Qt only sees that end where the heights are whole numbers.
Flickable {
    id: scrollView

    property color barColor: Colors.menuHighlightOrange
    // With this, the view is as high as its content, up to here.
    property real maxHeight: Infinity

    implicitHeight: Math.floor(Math.min(contentHeight, maxHeight))
    contentWidth: width
    contentHeight: Math.ceil(contentItem.childrenRect.height)
    interactive: contentHeight > height // else clicks go to what lies below
    boundsBehavior: Flickable.StopAtBounds
    clip: true
    T.ScrollBar.vertical: ColoredScrollBar { color: scrollView.barColor }
}
