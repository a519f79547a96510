import QtQuick

// Tells the person what the desktop doesn't let the program do, and where to change that.
ModalHost {
    id: view

    required property var permissions

    Rectangle {
        anchors.fill: parent
        color: Colors.accentOrange
    }

    Label {
        anchors { horizontalCenter: parent.horizontalCenter; top: parent.top; topMargin: 50 }
        text: "Permissions Required"
        size: 46
        color: "black"
    }

    Loader {
        anchors.centerIn: parent
        focus: true
        sourceComponent: view.permissions.lacksBus ? bus
                       : view.permissions.hasEnoughInput ? automation
                       : view.permissions.canAskForInput ? question
                       : view.permissions.isWayland ? wayland : accessibility
    }

    Component {
        id: accessibility
        PermissionCard {
            name: "Accessibility"
            description: "App requires Accessibility permissions to enable control of your Mac using the connected Velmora device."
            onClicked: view.permissions.openSettings(name)
        }
    }
    Component {
        id: automation
        PermissionCard {
            name: "Automation"
            description: "App requires Automation permissions to allow the Velmora device to interact with and automate tasks on your Mac."
            onClicked: view.permissions.openSettings(name)
        }
    }
    Component {
        id: bus
        PermissionCard {
            name: "Automation"
            description: "This session has no message bus, over which programs reach each other. Install the package “dbus-user-session”, log out, and log in again."
            action: ""
        }
    }
    Component {
        id: question
        PermissionCard {
            name: "Accessibility"
            description: "Your desktop asks you whether the Velmora may use the pointer and the keyboard."
                         + (view.permissions.asksEveryTime ? " It does so at every login, and whenever the screen was dark or locked. The X11 session never asks: you can choose it on the login screen." : "")
            action: "Allow Control"
            alternative: "Continue Anyway"
            onClicked: view.permissions.askForInput()
            onAlternativeClicked: view.permissions.goOnInWayland()
        }
    }
    Component {
        id: wayland
        PermissionCard {
            name: "Accessibility"
            description: "In this Wayland session, the Velmora reaches only some programs. To use it with all of them, log out, and choose the X11 session on the login screen. It is called “GNOME on Xorg” or “Plasma (X11)”, for example."
            action: "Continue Anyway"
            onClicked: view.permissions.goOnInWayland()
        }
    }
}
