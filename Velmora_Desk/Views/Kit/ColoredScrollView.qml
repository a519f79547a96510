import QtQuick
import QtQuick.Templates as T

// Scrolls content that is higher than its place. Where one lies in another, the wheel scrolls the outer one once the inner
// one is at its end. Qt notices that end only where the heights are whole numbers.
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
