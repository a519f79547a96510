import QtQuick

// The card of a notice or a question: what it is about, a button to close it and, with `buttonText`, one to act.
FocusScope {
    id: card

    property alias color: ground.color
    property color textColor: Colors.primaryText
    property alias icon: icon.name
    property real iconSize: 34
    property alias closePicture: close.picture
    property string title
    property real titleSize: 23
    property string message
    property real messageSize: 12
    property alias buttonText: button.text
    property alias isButtonEnabled: button.enabled
    property alias details: details.data // between the message and the button
    signal clicked
    signal closed

    implicitWidth: 460
    implicitHeight: column.height + 2 * column.y
    Accessible.role: Accessible.Dialog
    Accessible.name: title

    Rectangle {
        id: ground
        anchors.fill: parent
        radius: 20
        color: Colors.accentOrange
        border { color: "black"; width: 1.8 }
        MouseArea { anchors.fill: parent }
    }
    Column {
        id: column
        x: 23
        y: 36
        width: card.width - 2 * x
        spacing: Metrics.spacing

        Picture { id: icon; width: card.iconSize; height: width; name: "info_icon" }
        Label { width: parent.width; text: card.title; size: card.titleSize; color: card.textColor; wrapMode: Text.Wrap }
        Label {
            width: parent.width
            visible: text
            text: card.message
            size: card.messageSize
            color: card.textColor
            wrapMode: Text.Wrap
            lineHeight: 1.2
        }
        Column { id: details; width: parent.width; spacing: Metrics.spacing }
        Item { width: 1; height: 4; visible: button.visible }
        CardButton {
            id: button
            width: parent.width
            visible: text
            onClicked: card.clicked()
        }
    }
    CloseAppButton {
        id: close
        anchors { right: parent.right; top: parent.top }
        focus: true // so that Return, pressed unawares, deletes nothing
        onClicked: card.closed()
    }
}
