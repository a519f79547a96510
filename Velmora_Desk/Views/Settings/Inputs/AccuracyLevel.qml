import QtQuick

// A level of accuracy, and what it costs, on a button or in a list.
Column {
    id: level

    property string accuracy
    readonly property var subtitles: ({
        Rapid: "High Speed/ Low Accuracy",
        Standard: "Medium Speed/ Medium Accuracy",
        Accurate: "Low Speed/ High Accuracy",
    })
    readonly property string title: accuracy in subtitles ? accuracy : "Rapid"

    x: 12
    anchors.verticalCenter: parent.verticalCenter
    spacing: 2

    Label { text: level.title; size: 16 }
    Label { text: level.subtitles[level.title]; size: 9; color: Colors.tertiaryText }
}
