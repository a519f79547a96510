import QtQuick

// One of the four cards beside the grid. Its content exists while it is open.
Rectangle {
    id: card

    required property var screen
    required property string section
    property alias icon: icon.name
    property alias title: header.text
    property string hint: "Drag or Click to Add"
    property real listHeight: Metrics.pick(456, 538) // the most that its content takes
    default property Component content

    readonly property bool isOpen: screen.expandedSection === section

    // It is open, and has changed its place or its height.
    signal unfolded(Item card)

    onYChanged: if (isOpen) unfolded(card)
    onHeightChanged: if (isOpen) unfolded(card)

    width: column.width + 2 * Metrics.padding
    height: column.height + 2 * Metrics.padding
    radius: 20
    color: Colors.cardBackground
    border { color: hover.hovered || isOpen ? Colors.surfaceGray : color; width: 2.5 }
    clip: true
    Behavior on height { NumberAnimation { duration: Metrics.animation; easing.type: Easing.InOutQuad } }

    HoverHandler { id: hover }

    Column {
        id: column

        x: Metrics.padding
        y: Metrics.padding
        width: Metrics.pick(450, 470)

        Pressable {
            id: header

            width: parent.width
            height: 51
            Accessible.checkable: true
            isChecked: card.isOpen
            onClicked: card.screen.toggleSection(card.section)

            contentItem: Item {
                Picture { id: icon; x: 8; y: 8; width: 35; height: 35 }
                WidgetText { x: 61; anchors { verticalCenter: icon.verticalCenter; verticalCenterOffset: 2 } text: card.title; size: 24 }
                Picture { x: parent.width - 43; y: 8; width: 35; height: 35; name: card.isOpen ? "up_arrow" : "down_arrow" }
            }
        }

        Label { x: 15; topPadding: 10; bottomPadding: 12; visible: card.isOpen; text: card.hint; size: 12.5; color: Colors.tertiaryText }

        Loader { width: parent.width; active: card.isOpen; visible: active; sourceComponent: card.content }
    }
}
