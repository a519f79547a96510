import QtQuick

// A white or red button, which changes to the other colour under the pointer.
Pressable {
    id: button

    property bool isRedAtRest: false
    readonly property bool isRed: isRedAtRest !== hovered

    implicitWidth: 270
    implicitHeight: 60
    radius: 12
    ringGap: 5

    background: Rectangle {
        radius: button.radius
        color: button.isRed ? "#FF3B30" : "white"
        Behavior on color { ColorAnimation { duration: Metrics.animation } }
    }

    Label {
        anchors.centerIn: parent
        text: button.text
        size: 20
        color: button.isRed ? "white" : "black"
        Behavior on color { ColorAnimation { duration: Metrics.animation } }
    }
}
