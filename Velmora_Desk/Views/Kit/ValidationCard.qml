import QtQuick

// Says what is still missing, a line for each thing. Once nothing is, it closes.
Rectangle {
    id: card

    property string messages
    readonly property var lines: messages ? messages.split("\n") : []
    signal closed

    width: 460
    height: 100 + 40 * lines.length
    radius: 20
    color: Colors.permissionCard
    border { color: "black"; width: 1.8 }
    onMessagesChanged: if (!messages) closed()
    Accessible.role: Accessible.AlertMessage
    Accessible.name: messages

    MouseArea { anchors.fill: parent; hoverEnabled: true }
    Column {
        x: 28
        anchors.verticalCenter: parent.verticalCenter
        spacing: 14

        Picture { width: 45; height: 45; name: "info_icon" }
        Repeater {
            model: card.lines

            Label { required property string modelData; text: modelData; size: 20 }
        }
    }
    CloseAppButton { anchors.right: parent.right; onClicked: card.closed() }
}
