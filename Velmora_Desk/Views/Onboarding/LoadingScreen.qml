import QtQuick

// The person waits for the device.
Rectangle {
    color: "black"

    Column {
        anchors.centerIn: parent
        spacing: 20

        RotatingLoader { anchors.horizontalCenter: parent.horizontalCenter }
        Label { text: "Data syncing..."; size: 20 }
    }
}
