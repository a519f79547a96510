import QtQuick

// A card whose header opens further settings below its own switch.
Rectangle {
    id: card

    property bool isExpanded: false
    property string iconName
    property string title
    property string toggleLabel
    property alias isOn: toggle.isOn
    default property alias expandedContent: expanded.data
    signal switched(bool on)
    signal headerClicked

    implicitWidth: Metrics.pick(450, 470) + 32
    implicitHeight: content.implicitHeight + 32
    radius: 16
    color: Colors.cardBackground
    border { color: hover.hovered || isExpanded ? Colors.surfaceGray : "transparent"; width: 2.5 }

    HoverHandler { id: hover }

    Column {
        id: content
        anchors { fill: parent; margins: 16 }

        Pressable {
            id: header
            width: parent.width
            implicitHeight: 62
            text: card.title
            onClicked: card.headerClicked()

            contentItem: Item {
                Picture { id: icon; x: 8; y: 8; width: 42; height: 42; name: card.iconName }
                Label {
                    anchors { left: icon.right; leftMargin: 14; verticalCenter: icon.verticalCenter; right: arrow.left }
                    text: card.title
                    size: 22
                    elide: Text.ElideRight
                }
                Picture {
                    id: arrow
                    anchors { right: parent.right; rightMargin: 8; verticalCenter: icon.verticalCenter }
                    width: 35
                    height: 35
                    name: card.isExpanded ? "up_arrow" : "down_arrow"
                }
            }
        }

        Rectangle {
            x: 10
            width: parent.width - 20
            height: 70
            radius: 20
            color: Colors.panelBackground

            Label {
                anchors { left: parent.left; leftMargin: 26; verticalCenter: parent.verticalCenter; right: toggle.left }
                text: card.toggleLabel
                size: 22
                elide: Text.ElideRight
            }
            CustomToggle {
                id: toggle
                anchors { right: parent.right; rightMargin: 22; verticalCenter: parent.verticalCenter }
                width: 70
                height: 36
                circleSize: 30
                text: card.toggleLabel
                onSwitched: on => card.switched(on)
            }
        }

        Column {
            id: expanded
            width: parent.width
            visible: card.isExpanded
        }
    }
}
