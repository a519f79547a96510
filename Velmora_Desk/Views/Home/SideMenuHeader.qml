import QtQuick

// The way back, the title of the screen below, and the way to us, to the profiles and to the device's settings.
Panel {
    id: header

    required property var menu
    signal feedbackWanted

    color: menu.hideOutlines ? "transparent" : Colors.panelBackground
    border.color: menu.hideOutlines ? "transparent" : Colors.cardBackground

    component Icon: PictureButton {
        anchors.verticalCenter: parent.verticalCenter
        width: 46
        height: 46
        padding: 8
    }

    Item {
        anchors { fill: parent; leftMargin: 14; rightMargin: 14 }
        visible: !header.menu.hideOutlines

        Icon {
            id: back
            picture: "arrow_back_icon"
            text: "Back"
            enabled: header.menu.selectedMenuItem !== "Home"
            opacity: header.menu.selectedMenuItem === "Home" ? 0.3 : 1 // not when a dialog has disabled it
            onClicked: header.menu.goBack()
        }

        Label {
            anchors { left: back.right; leftMargin: 14; verticalCenter: parent.verticalCenter }
            text: header.menu.selectedMenuItem === "Home" ? "" : header.menu.selectedMenuItem
            size: 18
        }

        Icon {
            anchors { right: profile.left; rightMargin: 4 }
            picture: "feedback_icon"
            text: "Feedback"
            onClicked: header.feedbackWanted()

            Tooltip { shown: (parent.hovered || parent.visualFocus) && enabled; text: parent.text; y: parent.height }
        }

        Icon {
            id: profile
            anchors { right: settings.left; rightMargin: 4 }
            picture: "profile_icon"
            text: "User Profile"
            onClicked: header.menu.selectMenuItem("User Profile")

            Label {
                x: parent.width - 8 - width / 2
                y: 4
                text: "+"
                font.bold: true
                opacity: profile.hovered ? 1 : 0
                Behavior on opacity { NumberAnimation { duration: 200 } }
            }
        }

        Icon {
            id: settings
            anchors.right: parent.right
            picture: "settings_icon"
            text: "Settings"
            rotation: hovered ? 90 : 0
            Behavior on rotation { NumberAnimation { duration: Metrics.animation; easing.type: Easing.InOutQuad } }
            onClicked: header.menu.selectMenuItem(header.menu.settingsItems[0])
        }
    }
}
