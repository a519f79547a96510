import QtQuick

// What its parent is for, in a few words above it.
Rectangle {
    property bool shown: false
    property alias text: label.text

    x: Math.round((parent.width - width) / 2)
    y: -height - Metrics.spacing
    z: 10
    width: label.implicitWidth + 16
    height: label.implicitHeight + 10
    radius: 8
    color: "#1F1F1F"
    border { color: Colors.accentOrange; width: 1 }
    opacity: shown ? 1 : 0
    visible: opacity > 0
    Behavior on opacity { NumberAnimation { duration: 150 } }

    Label {
        id: label
        anchors.centerIn: parent
        size: 11
        font.bold: true
        Accessible.role: Accessible.ToolTip
    }
}
