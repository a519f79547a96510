import QtQuick

PersonalizeSection {
    id: card

    section: "widgets"
    iconName: "widgets"
    title: "Widgets"

    Column {
        spacing: 12

        ColoredScrollView {
            width: parent.width
            maxHeight: card.listHeight - 72

            // As wide as the grid, so that they fall into rows of four cells.
            Flow {
                x: Metrics.pick(0, 8)
                width: 4 * card.screen.grid.cellSize + 3 * spacing
                spacing: card.screen.grid.spacing

                Repeater {
                    model: card.screen.catalogue

                    OfferedWidget {
                        screen: card.screen
                    }
                }
            }
        }

        WhiteButton {
            anchors.horizontalCenter: parent.horizontalCenter
            text: "Widget Market"
            onClicked: card.screen.showWidgetMarketDialogue = true
        }
    }
}
