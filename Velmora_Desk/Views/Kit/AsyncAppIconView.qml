import QtQuick

// The icon of an installed application, by the name that its desktop entry gives.
Rectangle {
    property string iconName

    implicitWidth: 35
    implicitHeight: 35
    color: icon.status === Image.Ready ? "transparent" : "#338E8E93"

    Image {
        id: icon
        anchors.fill: parent
        source: "image://application/" + encodeURIComponent(iconName)
        sourceSize: Qt.size(width, height)
        fillMode: Image.PreserveAspectFit
        asynchronous: true
    }
}
