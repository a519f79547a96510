import QtQuick

// The icon and the name of a shortcut or macro.
Rectangle {
    id: face

    required property var entry
    property real iconSize
    property real textSize

    Picture { id: icon; anchors.horizontalCenter: parent.horizontalCenter; y: Math.round(face.height / 7); width: face.iconSize; height: width; name: face.entry.iconName }
    Label {
        anchors { left: parent.left; right: parent.right; top: icon.bottom; bottom: parent.bottom; margins: 4 }
        horizontalAlignment: Text.AlignHCenter
        verticalAlignment: Text.AlignVCenter
        text: face.entry.name
        size: face.textSize
        wrapMode: Text.Wrap
        maximumLineCount: 2
        elide: Text.ElideRight
    }
}
