import QtQuick

// A widget of one of the sections, to be clicked or dragged onto the grid. One that can't go there now is dimmed.
Pressable {
    id: offer

    required property var entry
    required property var screen

    width: entry.columns * (screen.grid.cellSize + screen.grid.spacing) - screen.grid.spacing
    height: entry.rows * (screen.grid.cellSize + screen.grid.spacing) - screen.grid.spacing
    radius: 25
    enabled: entry.isOffered
    opacity: entry.isOffered ? 1 : 0.5
    text: "Add " + entry.title
    onClicked: screen.addWidgetByClick(entry.id)

    contentItem: WidgetFace {
        entry: offer.entry
        editor: offer.screen.grid
        scale: offer.hovered && offer.entry.isOffered && !offer.down ? 1.03 : 1
        Behavior on scale { NumberAnimation { duration: 120 } }
    }

    DragSource {
        enabled: offer.entry.isOffered
        token: offer.entry.token
        preview: offer.contentItem
        onStarted: offer.screen.startWidgetDrag(offer.entry.id)
    }
}
