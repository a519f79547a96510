import QtQuick

// What is installed, and the button that looks for more.
Rectangle {
    id: card

    required property var screen

    width: 450
    radius: 16
    color: Colors.cardBackground

    Column {
        x: 25
        y: 25
        width: card.width - 2 * x

        Label {
            width: parent.width
            bottomPadding: 12
            text: "Installed Versions"
            size: 20

            RotatingWhiteLoader { anchors.right: parent.right; width: 22; height: 22; visible: card.screen.isLoading }
        }
        VersionRow { tag: "PC"; title: "Zentrik App"; value: card.screen.pcVersionText }
        VersionRow { tag: "APP"; title: "Velmora"; value: card.screen.appVersionText }
        VersionRow { tag: "DEVICE"; title: "Device Firmware"; value: card.screen.socVersionText }
        VersionRow { tag: "MOUSE"; title: "Mouse Firmware"; value: card.screen.mouseVersionText }
    }
    Pressable {
        id: button

        property real heat: hovered ? 1 : 0

        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 25 }
        height: 46
        text: "Check for Update"
        ringGap: 5
        onClicked: card.screen.checkForUpdate()
        Behavior on heat { NumberAnimation { duration: 150; easing.type: Easing.InOutQuad } }

        background: Rectangle {
            radius: button.radius
            color: Qt.tint("white", Qt.alpha("#FF3B30", button.heat))
            border.color: "white"
        }
        Label {
            anchors.centerIn: parent
            text: button.text
            color: Qt.tint("black", Qt.alpha("white", button.heat))
        }
    }
}
