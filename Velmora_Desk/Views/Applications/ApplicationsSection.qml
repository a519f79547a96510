import QtQuick

// The user's applications. It opens to the details of the selected one.
Rectangle {
    id: card

    required property var screen
    required property Flickable view // that scrolls it

    width: Metrics.pick(480, 500)
    height: content.height + 2 * Metrics.padding
    radius: 16
    color: Colors.cardBackground
    border { color: hover.hovered || screen.isExpanded ? Colors.surfaceGray : "transparent"; width: 2.5 }

    HoverHandler { id: hover }
    MouseArea { anchors.fill: parent; onClicked: card.screen.toggleExpanded() }

    Column {
        id: content
        anchors.centerIn: parent
        width: card.width - 30
        spacing: Metrics.spacing

        Pressable {
            width: parent.width
            height: 54
            text: "Applications section"
            onClicked: card.screen.toggleExpanded()

            Picture { x: 8; y: 8; width: 32; height: 32; name: "applicationIcon" }
            Label { x: 56; height: 48; verticalAlignment: Text.AlignVCenter; text: "Applications"; size: 24 }
        }
        ApplicationGrid {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 5 * 63 + 4 * columnSpacing
            columnSpacing: Metrics.pick(27, 31)
            rowSpacing: 22
            bottomPadding: 12
            view: card.view
            model: card.screen.tiles
            tile: UserApplicationTile {
                entry: parent.entry
                isSelected: entry.id === card.screen.selectedApp.id
                onClicked: {
                    card.screen.selectApp(entry.id)
                    opening.restart()
                }
            }

            PictureButton { width: 63; height: 63; picture: "add_applications"; text: "Add application"; onClicked: card.screen.appDialog.open() }
        }
        Loader {
            id: details
            width: parent.width
            active: card.screen.isExpanded && !!card.screen.selectedApp.id
            visible: active
            sourceComponent: AppDetailsSection { screen: card.screen; room: card.view.height - details.y - 2 * Metrics.padding }

            // When this ends, the details have their final place, which may lie below what is visible.
            NumberAnimation on opacity { id: opening; running: false; from: 0; to: 1; duration: 200; onFinished: Scrolling.reveal(details) }
        }
    }
}
