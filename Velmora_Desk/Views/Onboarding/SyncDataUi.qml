import QtQuick

// Asks the person to leave the device connected while it is given new settings.
Rectangle {
    implicitWidth: 460
    implicitHeight: 220
    radius: 20
    color: Colors.syncBlue
    border { color: "black"; width: 1.8 }

    Column {
        x: 20
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width - 40
        spacing: 12

        Picture { width: 34; height: 34; name: "info_icon" }
        Label {
            width: parent.width
            text: "Your device is being synced with the latest settings."
            size: 23
            wrapMode: Text.Wrap
        }
        Row {
            spacing: 8

            Label { text: "Please do not disconnect."; size: 12 }
            RotatingWhiteLoader { anchors.verticalCenter: parent.verticalCenter }
        }
    }

    CloseAppButton { anchors.right: parent.right }
}
