import QtQuick

FocusScope {
    id: view

    required property var screen

    Panel {
        id: left

        width: Math.floor((view.width - Metrics.gap) / 2)
        height: view.height

        GridPreview { anchors.centerIn: parent; editor: view.screen.grid; wallpaper: view.screen.background }
    }

    Panel {
        anchors.right: parent.right
        width: left.width
        height: view.height

        ColoredScrollView {
            id: sections

            // While an opened card grows, the view scrolls just far enough to show all of it.
            function reveal(card) {
                const toBottom = card.y + card.height + cards.spacing - height
                contentY = Math.max(0, Math.min(card.y - cards.spacing, Math.max(contentY, toBottom)))
            }

            anchors { fill: parent; margins: 2 }

            Column {
                id: cards

                x: Math.round((sections.width - width) / 2) - 4
                topPadding: 24
                bottomPadding: 24
                spacing: 20

                WallpaperSection { screen: view.screen; onUnfolded: card => sections.reveal(card) }
                ApplicationsShelf { screen: view.screen; onUnfolded: card => sections.reveal(card) }
                WidgetsSection { screen: view.screen; onUnfolded: card => sections.reveal(card) }
                RapidTasksSection { screen: view.screen; onUnfolded: card => sections.reveal(card) }
            }
        }
    }

    ToastOver { toast: view.screen.model.toast }

    Modal {
        shown: view.screen.showWidgetMarketDialogue
        onDismissed: view.screen.showWidgetMarketDialogue = false

        DialogCard {
            height: 250
            icon: "cart_icon"
            iconSize: 60
            closePicture: "black_close"
            textColor: Colors.darkText
            title: "Coming Soon!"
            titleSize: 34
            message: "Widget Market is on its way! Soon you'll be able to explore and install more widgets to enhance your workspace."
            messageSize: 14
            onClosed: view.screen.showWidgetMarketDialogue = false
        }
    }

    AppApplicationDialog { dialog: view.screen.appDialog }

    PicturePicker { id: picker; onPicked: files => view.screen.cropPictures(files) }

    Connections {
        target: view.screen
        function onPicturesWanted() { picker.open() }
    }

    Modal {
        shown: view.screen.cropper.showCropper
        onDismissed: view.screen.cropper.cancelCrop()

        ResizableCropperView { width: 0.9 * view.width; height: 0.9 * view.height; cropper: view.screen.cropper }
    }

    // The next picture can be cut while the last is on its way.
    Modal {
        shown: view.screen.uploads.runningUploads > 0 && !view.screen.cropper.showCropper

        Column {
            spacing: 8

            RotatingLoader { anchors.horizontalCenter: parent.horizontalCenter }
            Label { text: "Syncing Wallpaper..."; size: 16 }
        }
    }
}
