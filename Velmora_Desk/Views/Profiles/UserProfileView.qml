import QtQuick

FocusScope {
    id: view

    required property var screen

    Panel { anchors.fill: parent; visible: !view.screen.menu.hideOutlines }

    Grid {
        anchors.centerIn: parent
        columns: 5
        spacing: 30
        enabled: !view.screen.showHelloScreen

        Repeater {
            model: view.screen.tiles

            ProfileTile {
                onChosen: view.screen.handleProfileTap(entry.id)
                onEdited: view.screen.editProfile(entry.id)
                onDeleted: view.screen.requestDelete(entry.id)
            }
        }
        Item {
            width: 120
            height: 136
            visible: view.screen.canAddProfile

            PictureButton { x: 20; width: 80; height: 80; picture: "add_profile"; text: "New"; onClicked: view.screen.resetAndNavigateTo() }
            Label { anchors.horizontalCenter: parent.horizontalCenter; y: 88; text: "New"; size: 12; Accessible.ignored: true }
        }
    }

    Item {
        anchors.fill: parent
        clip: true

        SlideOver {
            shown: view.screen.showHelloScreen
            Loader {
                anchors.fill: parent
                active: parent.visible
                sourceComponent: HelloScreenAnimation { screen: view.screen.hello }
            }
        }
        ToastOver { toast: view.screen.toast; radius: 10 }
    }

    Modal {
        shown: view.screen.showLimitDialog
        onDismissed: view.screen.closeLimitDialog()

        DialogCard {
            color: "#FF9A00"
            title: "Profile Limit Reached!"
            message: "You can only create maximum of 3 profile"
            buttonText: "Close"
            onClicked: view.screen.closeLimitDialog()
            onClosed: view.screen.closeLimitDialog()
        }
    }
    Modal {
        shown: view.screen.showDeleteDialog
        onDismissed: view.screen.closeDeleteDialog()

        DialogCard {
            color: Colors.closeRed
            title: "Are you sure want to delete this profile?"
            titleSize: 18
            message: "All custom personalize, shortcuts and macros linked to this application will be permanently removed."
            buttonText: "Delete"
            onClicked: view.screen.confirmDelete()
            onClosed: view.screen.closeDeleteDialog()
        }
    }
}
