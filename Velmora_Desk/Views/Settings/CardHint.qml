import QtQuick

// What the settings of an open card are for.
Label {
    width: parent.width
    topPadding: 14
    bottomPadding: 20
    leftPadding: 12
    size: 12.5
    color: Colors.tertiaryText
    wrapMode: Text.Wrap
}
