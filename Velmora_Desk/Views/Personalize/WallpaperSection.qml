import QtQuick

PersonalizeSection {
    id: card

    section: "wallpaper"
    iconName: "wallpaper"
    title: "Wallpaper"
    hint: "Click to Add"

    Column {
        spacing: 12

        ColoredScrollView {
            width: parent.width
            maxHeight: card.listHeight - 72

            Grid {
                x: (parent.width - width) / 2
                columns: 2
                columnSpacing: Metrics.pick(0, 10)
                rowSpacing: 2

                Repeater {
                    model: card.screen.wallpapers

                    WallpaperItemView {
                        onClicked: card.screen.selectWallpaper(entry.imageName)
                        onDeleted: card.screen.deleteWallpaper(entry.imageName)
                    }
                }
            }
        }

        WhiteButton { anchors.horizontalCenter: parent.horizontalCenter; text: "Add from PC"; onClicked: card.screen.addWallpapersFromPC() }
    }
}
