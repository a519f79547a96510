import QtQuick

Item {
    id: header

    signal closed

    height: 119

    Picture { width: parent.width; height: 118; name: "feedback_wave" }
    Picture { x: 28; y: 15; width: 88; height: 88; name: "feedback_badge" }
    Column {
        x: 132
        anchors.verticalCenter: parent.verticalCenter
        spacing: 4

        Label { text: "Feedback"; size: 26 }
        Label { text: "Help us improve Velmora"; size: 15; color: "#B5B5B5" }
    }
    PictureButton {
        anchors { right: parent.right; rightMargin: 30 }
        y: 24
        width: 42
        height: 42
        padding: 12
        picture: "feedback_close"
        text: "Close"
        background: Rectangle { radius: 11; color: "#CC151515"; border { color: "#3A3A3A"; width: 1 } }
        onClicked: header.closed()
    }
    Rectangle { anchors.bottom: parent.bottom; width: parent.width; height: Metrics.line; color: "#1FFFFFFF" }
}
