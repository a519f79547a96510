import QtQuick
import Qt5Compat.GraphicalEffects

// One of the user's applications; dimmed when this computer doesn't have it.
Choice {
    id: tile

    required property var entry

    width: 63
    height: 63
    radius: 14
    text: entry.name

    Item {
        anchors.fill: parent
        opacity: tile.entry.isDimmed ? 0.4 : 1
        layer { enabled: tile.entry.isDimmed; effect: FastBlur { radius: 8 } }

        ApplicationPicture { anchors.centerIn: parent; width: 55; source: tile.entry.picture }
    }
    Rectangle {
        anchors.centerIn: parent
        width: 62
        height: 62
        visible: tile.isSelected
        radius: 13
        color: "transparent"
        border { color: Colors.toggleOnOrange; width: 2.5 }
    }
    // Between two rows of icons, and within their width.
    Tooltip {
        readonly property Item place: tile.parent

        x: Math.round(Math.max(-place.x, Math.min((tile.width - width) / 2, (place.parent?.width ?? 0) - place.x - width)))
        y: 1 - height
        shown: tile.hovered || tile.visualFocus
        text: tile.text
    }
}
