import QtQuick

// A shortcut or macro that the device shows.
Pressable {
    id: tile

    required property var entry
    signal deleteClicked
    signal moveAsked(int by)

    height: 100
    radius: 20
    text: "Shortcut: " + entry.name
    Accessible.description: "The arrow keys move it, Delete removes it"
    Keys.onLeftPressed: moveAsked(-1)
    Keys.onRightPressed: moveAsked(1)
    Keys.onUpPressed: moveAsked(-3)
    Keys.onDownPressed: moveAsked(3)
    Keys.onDeletePressed: deleteClicked()

    background: ShortcutFace { entry: tile.entry; radius: tile.radius; color: Colors.darkText; iconSize: 40; textSize: 12 }

    DragSource { token: tile.entry.key; preview: tile.background }
    PictureButton {
        x: -5
        y: -5
        z: 2
        width: 23
        height: 23
        visible: (tile.hovered || hovered || tile.visualFocus) && !Dragging.source
        focusPolicy: Qt.NoFocus
        picture: "delete_icon_hover"
        text: "Remove " + tile.entry.name
        onClicked: tile.deleteClicked()
    }
}
