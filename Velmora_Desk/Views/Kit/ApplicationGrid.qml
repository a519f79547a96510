import QtQuick

// The tiles of the user's applications in rows of five, and what is declared in it after them. Hundreds would hold up the
// screen: there are only those in or near the visible part of the view that scrolls them.
Grid {
    id: grid

    required property Flickable view
    required property Component tile // finds its entry in `parent.entry`
    property alias model: repeater.model

    readonly property real rowHeight: 63 + rowSpacing
    readonly property int firstRow: Math.floor(view.contentY / rowHeight) - 2 // less than two rows lie above the tiles
    readonly property int lastRow: Math.ceil((view.contentY + view.height) / rowHeight)

    columns: 5

    Repeater {
        id: repeater

        Loader {
            required property int index
            required property var entry
            readonly property int row: Math.floor(index / grid.columns)

            width: 63
            height: 63
            active: (row >= grid.firstRow && row <= grid.lastRow) || activeFocus
            sourceComponent: grid.tile
        }
    }
}
