import QtQuick

// With the right button as the primary one, voice typing is best started from a widget.
Item {
    property bool shown

    width: parent.width
    height: opacity * (box.height + 8)
    opacity: shown ? 1 : 0
    visible: opacity > 0
    clip: true
    Behavior on opacity { NumberAnimation { duration: 250; easing.type: Easing.InOutQuad } }

    Rectangle {
        id: box
        anchors.bottom: parent.bottom
        width: parent.width
        height: 72
        radius: 12
        color: "#141414"
        border { color: "#1FFFFFFF"; width: 1 }

        Rectangle {
            id: tile
            x: 14
            y: 14
            width: 44
            height: 44
            radius: 10
            color: "#262626"
            border { color: "#26FFFFFF"; width: 1 }

            Picture { anchors { fill: parent; margins: 8 } name: "voicetyping_icon" }
        }
        Label {
            anchors { left: tile.right; right: parent.right; margins: 16; verticalCenter: parent.verticalCenter }
            text: "In Personalization, drag and drop the Voice to Text icon to use Voice to Text for convenience."
            wrapMode: Text.Wrap
        }
    }
}
