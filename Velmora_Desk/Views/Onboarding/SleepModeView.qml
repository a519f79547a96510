import QtQuick

Rectangle {
    required property var screen

    color: Colors.accentOrange

    Column {
        anchors.centerIn: parent

        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: "Sleep Mode"
            size: 58
            color: "black"
            bottomPadding: 8
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: "Start Using the Velmora to Wake it Up."
            size: 22
            color: Colors.sleepModeText
        }
        Item { width: 1; height: 24 }
        Picture {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 240
            height: 240
            name: "sleep_mode"
        }
    }
}
