import QtQuick

PersonalizeSection {
    id: card

    section: "application"
    iconName: "applicationIcon"
    title: "Application"

    ColoredScrollView {
        id: scroller

        maxHeight: card.listHeight
        contentHeight: tiles.height

        ApplicationGrid {
            id: tiles

            x: 15
            topPadding: 8
            bottomPadding: 8
            spacing: Metrics.pick(24, 28)
            view: scroller
            model: card.screen.applications
            // A dimmed application can be clicked, too: the answer says why it can't be placed.
            tile: OfferedWidget { entry: parent.entry; screen: card.screen; width: 63; height: 63; radius: 14; enabled: true }

            PictureButton { width: 63; height: 63; picture: "add_applications"; text: "Add applications"; onClicked: card.screen.appDialog.open() }
        }
    }
}
