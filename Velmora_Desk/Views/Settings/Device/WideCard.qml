import QtQuick

// A group of the device's settings: what it is, what it does, its switch if it has one, and its options.
Rectangle {
    id: card

    property string title
    property alias explanation: explanation.text
    property alias hasSwitch: toggle.visible
    property alias isOn: toggle.isOn
    default property alias options: column.data
    signal switched(bool on)

    width: parent.width
    height: column.height + 36
    radius: 16
    color: Colors.cardBackground
    clip: true

    LargeToggle {
        id: toggle
        anchors { right: column.right; top: column.top }
        text: card.title
        onSwitched: on => card.switched(on)
    }
    Column {
        id: column
        x: 25
        y: 16
        width: card.width - 2 * x
        spacing: 10

        Label {
            width: parent.width
            height: 36
            text: card.title
            size: 22
            verticalAlignment: Text.AlignVCenter
            Accessible.ignored: card.hasSwitch
        }
        Label {
            id: explanation
            width: parent.width
            color: Colors.secondaryText
            lineHeight: 1.2
            wrapMode: Text.Wrap
        }
    }
}
