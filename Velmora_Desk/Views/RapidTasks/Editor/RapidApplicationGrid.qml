import QtQuick

// The user's applications, and a tile that leads to more. `clicked` is a click beside the tiles.
MouseArea {
    id: body

    property var applications
    signal chosen(string name)
    signal addClicked

    height: grid.height + 2 * Metrics.padding

    Grid {
        id: grid
        x: 2 * Metrics.padding
        y: Metrics.spacing
        columns: 5
        rowSpacing: 20
        columnSpacing: (body.width - 2 * x - columns * add.width) / (columns - 1)

        Repeater {
            model: body.applications

            Pressable {
                id: tile

                required property var entry

                width: add.width
                height: add.height
                radius: 12
                text: "Application: " + entry.name
                onClicked: body.chosen(entry.name)

                ApplicationPicture { width: tile.width; source: tile.entry.icon }
                Tooltip { shown: tile.hovered || tile.visualFocus; text: tile.entry.name }
            }
        }
        PictureButton {
            id: add
            width: 63
            height: 63
            picture: "add_applications"
            text: "Add application"
            onClicked: body.addClicked()
        }
    }
}
