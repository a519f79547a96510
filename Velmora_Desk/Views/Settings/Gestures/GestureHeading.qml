import QtQuick

Label {
    width: parent.width
    topPadding: Positioner.isFirstItem ? 4 : 25
    bottomPadding: 6
    size: 28
    wrapMode: Text.Wrap
}
