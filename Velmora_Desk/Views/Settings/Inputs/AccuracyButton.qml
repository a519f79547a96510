import QtQuick

// A level of accuracy, and what it costs.
Pressable {
    id: button

    property string accuracy
    property alias color: ground.color
    readonly property var subtitles: ({
        Rapid: "High Speed/ Low Accuracy",
        Standard: "Medium Speed/ Medium Accuracy",
        Accurate: "Low Speed/ High Accuracy",
    })
    readonly property string title: accuracy in subtitles ? accuracy : "Rapid"

    implicitWidth: 210
    implicitHeight: 50
    text: title

    background: Rectangle { id: ground; radius: button.radius }

    Column {
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        spacing: 2

        Label { text: button.title; size: 16; Accessible.ignored: true }
        Label { text: button.subtitles[button.title]; size: 9; color: Colors.tertiaryText; Accessible.ignored: true }
    }
}
