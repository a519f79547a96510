import QtQuick
import Qt5Compat.GraphicalEffects

// The device's home screen as it will look. All of it takes drops.
Item {
    id: preview

    required property var editor
    property alias wallpaper: wallpaper.source

    // Where the cell of that index begins, and how far so many cells reach.
    function offset(index) { return index * (editor.cellSize + editor.spacing) }
    function extent(cells) { return offset(cells) - editor.spacing }

    width: extent(4)
    height: width
    clip: true
    Accessible.role: Accessible.Grouping
    Accessible.name: "Home grid"

    Rectangle { anchors.fill: parent; radius: 25; color: "transparent"; border.color: Colors.cardBackground }
    WallpaperPicture { id: wallpaper; anchors.fill: parent; radius: 25 }

    // Frosted glass: the wallpaper, blurred, wherever a widget covers it.
    FastBlur { id: blurred; anchors.fill: parent; source: wallpaper; radius: 48; visible: false; cached: true }
    ThresholdMask { anchors.fill: parent; source: blurred; maskSource: cells; threshold: 0.48; spread: 0.06 }

    Item {
        id: cells

        anchors.fill: parent

        Repeater {
            model: preview.editor.widgets

            GridCellView {
                editor: preview.editor
                x: preview.offset(entry.x)
                y: preview.offset(entry.y)
                width: preview.extent(entry.columns)
                height: preview.extent(entry.rows)
            }
        }
    }

    Rectangle {
        id: highlight

        readonly property rect covered: preview.editor.highlight
        readonly property real inset: 14

        // It glides from cell to cell, but not from where it was last seen.
        onCoveredChanged: {
            if (covered.width > 0) {
                x = preview.offset(covered.x) + inset
                y = preview.offset(covered.y) + inset
            }
            visible = covered.width > 0
        }

        visible: false
        width: preview.extent(covered.width) - 2 * inset
        height: preview.extent(covered.height) - 2 * inset
        radius: 10
        color: "#330A84FF"
        border { color: "#0A84FF"; width: 3 }
        Behavior on x { enabled: highlight.visible; NumberAnimation { duration: 150; easing.type: Easing.InOutQuad } }
        Behavior on y { enabled: highlight.visible; NumberAnimation { duration: 150; easing.type: Easing.InOutQuad } }
    }

    DropTarget {
        onMoved: (token, place) => preview.editor.dropUpdated(token, place)
        onExited: preview.editor.dropExited()
        onDropped: (token, place) => preview.editor.performDrop(token, place)
    }

    Connections {
        target: Dragging
        function onEnded() { preview.editor.endDrag() }
    }
}
