import QtQuick

// A setting that is on or off: what it is, what it does, and its switch.
Rectangle {
    id: card

    property string title
    property real titleSize: 20
    property string subtitle
    property real subtitleSize: 12.5
    property alias isOn: toggle.isOn
    signal switched(bool on)

    implicitWidth: 420
    implicitHeight: 75
    radius: 20
    color: Colors.popupBackground
    border { color: hover.hovered ? Colors.surfaceGray : "transparent"; width: 2.5 }

    HoverHandler { id: hover }

    Column {
        anchors { left: parent.left; leftMargin: 26; right: toggle.left; rightMargin: 12; verticalCenter: parent.verticalCenter }
        spacing: 4

        Label { text: card.title; size: card.titleSize; width: parent.width; elide: Text.ElideRight; Accessible.ignored: true }
        Label { text: card.subtitle; size: card.subtitleSize; color: Colors.captionText; width: parent.width; wrapMode: Text.Wrap }
    }

    CustomToggle {
        id: toggle
        anchors { right: parent.right; rightMargin: 22; verticalCenter: parent.verticalCenter }
        text: card.title
        onSwitched: on => card.switched(on)
    }
}
