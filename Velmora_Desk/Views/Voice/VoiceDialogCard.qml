import QtQuick

// A card that says what is missing, with a button for that and one to close it.
Rectangle {
    id: card

    property string title
    property string message
    property alias buttonText: button.text
    property alias isButtonEnabled: button.enabled
    signal clicked
    signal closed

    implicitWidth: 460
    radius: 20
    border { color: "black"; width: 1.8 }

    Picture { x: 23; y: 45; width: 34; height: 34; name: "info_icon" }
    Column {
        x: 23
        y: 85
        spacing: 2

        Label { text: card.title; size: 23 }
        Label { text: card.message; size: 12 }
    }
    CardButton {
        id: button
        anchors { horizontalCenter: parent.horizontalCenter; top: parent.top; topMargin: 142 }
        width: 415
        focus: true
        onClicked: card.clicked()
    }
    CloseAppButton {
        anchors { right: parent.right; top: parent.top }
        onClicked: card.closed()
    }
}
