import QtQuick

Rectangle {
    id: scan

    clip: true

    required property var screen

    color: Colors.accentOrange

    PictureButton {
        x: 20
        y: 20
        width: 80
        height: 80
        picture: "back_arrow"
        text: "Back"
        onClicked: scan.screen.goBack()
    }

    Label {
        anchors.centerIn: parent
        text: "Initializing..."
        size: 60
        color: "black"
    }

    Picture {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 50 }
        width: 1950 // beyond both sides of the window
        height: 130
        name: "usb_connect"
    }
}
