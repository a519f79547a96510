import QtQuick

// One of the four cards beside the grid.
FoldingCard {
    id: card

    required property var screen
    required property string section
    property string hint: "Drag or Click to Add"
    property real listHeight: Metrics.pick(456, 538) // the most that its content takes
    default property Component content

    // It is open, and has changed its place or its height.
    signal unfolded(Item card)

    width: Metrics.pick(450, 470) + 2 * Metrics.padding
    radius: 20
    headerHeight: 51 + 2 * Metrics.padding
    headerName: title
    titleSize: 24
    isExpanded: screen.expandedSection === section
    onToggled: screen.toggleSection(section)
    onYChanged: if (isExpanded) unfolded(card)
    onHeightChanged: if (isExpanded) unfolded(card)

    body: Column {
        leftPadding: Metrics.padding
        bottomPadding: Metrics.padding

        Label { leftPadding: 15; bottomPadding: 6; text: card.hint; size: 12.5; color: Colors.tertiaryText }
        Loader { width: card.width - 2 * Metrics.padding; sourceComponent: card.content }
    }
}
