import QtQuick

// A widget on the grid. It is dragged, or moved with the arrow keys; its button or the Delete key takes it off.
Pressable {
    id: cell

    required property var entry
    required property var editor

    // Each size is drawn in a frame of its own, which is then fitted into its cells.
    readonly property var metrics: ({
        "1x1": { frame: Qt.size(85, 85), inset: Qt.size(20, 20), button: 20 },
        "1x2": { frame: Qt.size(210, 105), inset: Qt.size(24, 12), button: 24 },
        "2x2": { frame: Qt.size(210, 210), inset: Qt.size(24, 24), button: 24 },
        "2x4": { frame: Qt.size(432, 200), inset: Qt.size(24, 24), button: 24 }
    })[entry.size]

    visible: !entry.isHidden
    radius: 25
    text: entry.title + " on grid"
    Accessible.description: "Row " + (entry.y + 1) + ", column " + (entry.x + 1)
    Behavior on x { NumberAnimation { duration: 180; easing.type: Easing.OutCubic } }
    Behavior on y { NumberAnimation { duration: 180; easing.type: Easing.OutCubic } }

    Keys.onLeftPressed: editor.moveWidget(entry.id, -1, 0)
    Keys.onRightPressed: editor.moveWidget(entry.id, 1, 0)
    Keys.onUpPressed: editor.moveWidget(entry.id, 0, -1)
    Keys.onDownPressed: editor.moveWidget(entry.id, 0, 1)
    Keys.onDeletePressed: editor.deleteWidget(entry.id)

    contentItem: Item {
        opacity: drag.isDragged ? 0.4 : 1

        WidgetFace {
            id: face

            anchors.centerIn: parent
            width: cell.metrics.frame.width
            height: cell.metrics.frame.height
            scale: Math.min((cell.width - cell.metrics.inset.width) / width, (cell.height - cell.metrics.inset.height) / height)
            entry: cell.entry
            editor: cell.editor
            isOnGrid: true
        }
    }

    DragSource {
        id: drag

        token: cell.entry.token
        preview: cell.contentItem
        onStarted: cell.editor.startDrag(cell.entry.id)
    }

    PictureButton {
        x: (cell.width - face.width * face.scale - width) / 2 + 10
        y: (cell.height - face.height * face.scale - height) / 2 + 10
        width: cell.metrics.button
        height: width
        visible: (cell.hovered || cell.visualFocus) && !Dragging.source && !face.hidesCross
        focusPolicy: Qt.NoFocus
        picture: "delete_icon_hover"
        text: "Delete " + cell.entry.title
        onClicked: cell.editor.deleteWidget(cell.entry.id)
    }
}
