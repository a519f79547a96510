import QtQuick

// The device's screen while the selected application is in front. Shortcuts and macros are dropped onto it.
Rectangle {
    id: board

    required property var grid

    function centres() {
        return Array.from({ length: tiles.count }, (_, index) => {
            const tile = tiles.itemAt(index)
            return tile.mapToItem(board, tile.width / 2, tile.height / 2)
        })
    }

    function move(key, index) {
        if (index >= 0 && index < tiles.count && grid.place(key, index))
            tiles.itemAt(index).forceActiveFocus(Qt.TabFocusReason)
    }

    width: Metrics.pick(470, 500)
    height: width
    radius: 30
    color: target.isTargeted && !grid.holds(Dragging.token) ? Qt.alpha(Colors.soundPanelGray, 0.3) : "black"
    Accessible.role: Accessible.List
    Accessible.name: "Shortcuts"

    DropTarget { id: target; onDropped: (key, place) => board.grid.performDrop(key, place, board.centres()) }
    ToolbarView { id: toolbar; y: 12; width: parent.width }
    Flickable {
        id: view
        anchors { left: parent.left; right: parent.right; top: toolbar.bottom; bottom: parent.bottom; bottomMargin: 8 }
        contentHeight: cells.height
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        Grid {
            id: cells
            columns: 3
            spacing: 20
            padding: Metrics.padding

            Repeater {
                id: tiles
                model: board.grid.tiles

                ShortcutItemView {
                    required property int index

                    width: (view.width - 2 * cells.padding - 2 * cells.spacing) / 3
                    onDeleteClicked: board.grid.deleteShortcut(entry.key)
                    onMoveAsked: by => board.move(entry.key, index + by)
                }
            }
        }
    }
    Label { anchors.centerIn: view; visible: !tiles.count; text: "No Shortcuts Added.."; size: 18; color: Colors.secondaryText }
}
