import QtQuick

// A part of today's date in capitals, in the middle of its parent's width.
WidgetText {
    required property string pattern

    anchors.horizontalCenter: parent.horizontalCenter
    text: new Date().toLocaleDateString(Qt.locale(), pattern).toUpperCase()
}
