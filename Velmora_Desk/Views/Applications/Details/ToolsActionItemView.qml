import QtQuick

// A shortcut or macro that can be dragged into the grid.
Pressable {
    id: tile

    required property var entry
    required property var grid
    property bool isChosen: false
    property alias isDraggable: drag.enabled
    readonly property bool isHighlighted: isChosen || (hovered && !entry.isAlreadySelected)

    function add() {
        if (!entry.isAlreadySelected)
            grid.place(entry.key, grid.tiles.count)
    }

    width: 85
    height: 85
    radius: 15
    ringColor: Colors.accentOrange
    text: entry.name
    Accessible.description: isChosen ? "Chosen" : entry.isAlreadySelected ? "Among the shortcuts" : "Insert adds it to the shortcuts"
    Keys.onPressed: event => { if (event.key === Qt.Key_Insert) add() }

    Rectangle { x: -1; width: 86; height: 90; visible: tile.isHighlighted; radius: 18; color: "white" }
    ShortcutFace {
        id: face
        anchors.fill: parent
        entry: tile.entry
        iconSize: 35
        textSize: 10
        radius: tile.radius
        color: tile.isHighlighted ? "black" : tile.entry.isAlreadySelected ? "#663F3F3F" : "#3F3F3F"
        border { color: "white"; width: tile.isHighlighted ? 2 : 0 }
    }
    DragSource { id: drag; token: tile.entry.key; preview: face }
}
