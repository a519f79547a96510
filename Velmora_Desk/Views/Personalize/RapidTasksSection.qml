import QtQuick
import QtQuick.Templates as T

PersonalizeSection {
    id: card

    readonly property var shelf: screen.rapidTasks

    section: "rapidTasks"
    iconName: "rapidtaskIcon"
    title: "Rapid Tasks"

    Column {
        spacing: 12

        Item {
            width: parent.width
            height: 70

            Row {
                x: 13
                anchors.bottom: parent.bottom
                spacing: 20

                Repeater {
                    model: RapidTags.categoryItems

                    CategoryChipView {
                        required property var modelData

                        item: modelData
                        isSelected: card.shelf.selectedCategoryID === item.id
                        onClicked: card.shelf.selectRapidCategory(item.id)
                    }
                }
            }

            GoToRapidButton {
                anchors { right: parent.right; rightMargin: 20; bottom: parent.bottom }
                onClicked: card.screen.goToRapidTasks()
            }
        }

        GridView {
            id: pairs

            width: parent.width
            height: Math.min(Math.ceil(count / 2) * cellHeight, card.listHeight - 82)
            visible: count > 0
            cellWidth: Math.floor(width / 2)
            cellHeight: 345
            boundsBehavior: Flickable.StopAtBounds
            clip: true
            keyNavigationEnabled: false
            model: card.screen.rapidWidgets
            T.ScrollBar.vertical: ColoredScrollBar {}

            delegate: Column {
                id: pair

                required property var entry

                OfferedWidget { screen: card.screen; entry: pair.entry.square }
                OfferedWidget { screen: card.screen; entry: pair.entry.wide; text: "Add " + entry.title + ", narrow" }
            }
        }

        Column {
            width: parent.width
            topPadding: 60
            bottomPadding: 60
            spacing: 8
            visible: pairs.count === 0

            Picture {
                anchors.horizontalCenter: parent.horizontalCenter
                width: 40
                height: 40
                visible: card.shelf.isRapidLoadComplete
                name: "rapidtaskIcon"
                opacity: 0.5
            }
            RotatingWhiteLoader { anchors.horizontalCenter: parent.horizontalCenter; width: 40; height: 40; visible: !card.shelf.isRapidLoadComplete }
            Label {
                anchors.horizontalCenter: parent.horizontalCenter
                text: card.shelf.isRapidLoadComplete ? "No Rapid items in the selected category" : "Loading Rapid Tasks..."
                color: Colors.tertiaryText
            }
        }
    }
}
