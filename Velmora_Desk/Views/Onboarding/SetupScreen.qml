import QtQuick

FocusScope {
    id: setup

    required property var screen

    Rectangle {
        anchors.fill: parent
        color: Colors.accentOrange
    }

    RotatingWhiteLoader {
        anchors.centerIn: parent
        width: 70
        height: 70
        visible: screen.showLoading
    }

    // The greeting leaves upwards and the button downwards; both come back with a little bounce.
    component Leaving: Translate {
        property real away
        y: setup.screen.isAnimating ? away : 0
        Behavior on y {
            NumberAnimation {
                duration: setup.screen.isAnimating ? 350 : 800
                easing.type: setup.screen.isAnimating ? Easing.InOutQuad : Easing.OutBack
            }
        }
    }

    Column {
        x: 85
        y: 50
        width: parent.width - 2 * x
        spacing: 24
        visible: screen.unwritableFolder

        Label { width: parent.width; text: "Your settings can’t be stored"; size: 60; color: "black"; wrapMode: Text.Wrap }
        Repeater {
            model: [
                "Velmora Desk keeps them in this folder, but can’t write there:",
                setup.screen.unwritableFolder,
                "Please see to the folder or its disk, and start Velmora Desk again.",
            ]

            Label { width: parent.width; text: modelData; size: 22; color: Colors.deepOrangeText; wrapMode: Text.Wrap }
        }
    }

    Column {
        x: 85
        y: 50
        visible: !screen.showLoading && !screen.unwritableFolder
        transform: Leaving { away: -setup.height }

        Label { text: "Setup your"; size: 96; color: "black"; lineHeight: 0.9 }
        Label { text: "Velmora"; size: 96; color: "black"; lineHeight: 0.9 }
        Label { text: "Let’s Get Started"; size: 22; color: Colors.deepOrangeText; topPadding: 8 }
    }

    Pressable {
        id: start
        anchors { right: parent.right; rightMargin: 100; bottom: parent.bottom; bottomMargin: 70 }
        width: 480
        height: 160
        visible: !screen.showLoading && !screen.unwritableFolder
        enabled: !screen.isAnimating
        focus: true
        radius: 40
        text: "Start"
        transform: Leaving { away: setup.height }
        onClicked: screen.startSetup()

        background: Item {
            Rectangle {
                x: 9
                y: 10
                width: parent.width
                height: parent.height
                radius: 40
                color: "black"
                opacity: start.hovered ? 1 : 0
                Behavior on opacity { NumberAnimation { duration: 150; easing.type: Easing.OutQuad } }
            }
            Rectangle {
                anchors.fill: parent
                radius: 40
                color: "black"
                border { color: "white"; width: start.hovered || start.visualFocus ? 1.5 : 0 }
            }
        }
        contentItem: Item {
            Picture {
                anchors.centerIn: parent
                width: 180
                height: 82
                name: "right_arrow"
            }
        }
    }
}
