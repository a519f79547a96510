import QtQuick

// A card whose header opens further settings below its own switch. Without a `toggleLabel` it has no switch.
Rectangle {
    id: card

    property bool isExpandable: true
    property bool isExpanded: false
    property bool growsSlowly: hover.hovered || header.activeFocus // only when the person opens it
    property string iconName
    property string title
    property real titleSize: 22
    property string toggleLabel
    property real toggleLabelSize: 22
    property alias isOn: toggle.isOn
    default property alias expandedContent: expanded.data
    signal switched(bool on)
    signal headerClicked
    // A click on the card that none of its controls took.
    signal clicked

    implicitWidth: Metrics.pick(450, 470) + 32
    implicitHeight: content.implicitHeight + 32
    radius: 16
    color: Colors.cardBackground
    border { color: isExpandable && (hover.hovered || isExpanded) ? Colors.surfaceGray : "transparent"; width: 2.5 }
    clip: growth.running
    Behavior on implicitHeight {
        enabled: card.growsSlowly
        NumberAnimation { id: growth; duration: Metrics.animation; easing.type: Easing.InOutQuad }
    }

    HoverHandler { id: hover }
    MouseArea { anchors.fill: parent; onClicked: card.clicked() }

    Column {
        id: content
        x: 16
        y: 16
        width: card.width - 32

        Item {
            width: parent.width
            height: 62

            Picture { id: icon; x: 8; y: 8; width: 42; height: 42; name: card.iconName }
            Label {
                anchors { left: icon.right; leftMargin: 14; verticalCenter: icon.verticalCenter; right: arrow.left }
                text: card.title
                size: card.titleSize
                elide: Text.ElideRight
                Accessible.ignored: true
            }
            Picture {
                id: arrow
                anchors { right: parent.right; rightMargin: 8; verticalCenter: icon.verticalCenter }
                width: 35
                height: 35
                visible: card.isExpandable
                name: card.isExpanded ? "up_arrow" : "down_arrow"
            }
            Pressable {
                id: header
                anchors.fill: parent
                visible: card.isExpandable
                text: card.title
                onClicked: card.headerClicked()
            }
        }

        Rectangle {
            x: 10
            width: parent.width - 20
            height: 70
            visible: card.toggleLabel
            radius: 20
            color: Colors.panelBackground

            Label {
                anchors { left: parent.left; leftMargin: 26; verticalCenter: parent.verticalCenter; right: toggle.left }
                text: card.toggleLabel
                size: card.toggleLabelSize
                elide: Text.ElideRight
                Accessible.ignored: true
            }
            LargeToggle {
                id: toggle
                anchors { right: parent.right; rightMargin: 22; verticalCenter: parent.verticalCenter }
                text: card.toggleLabel
                onSwitched: on => card.switched(on)
            }
        }

        Column {
            id: expanded
            x: 10
            width: parent.width - 20
            visible: card.isExpanded
        }
    }
}
