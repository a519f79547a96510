import QtQuick

FocusScope {
    id: view

    required property var screen

    Panel {
        id: left
        width: Math.floor((parent.width - Metrics.gap) / 2)
        height: parent.height

        Column {
            anchors.centerIn: parent
            spacing: 40

            ToolbarAndShortcutsGridView { id: board; grid: view.screen.grid }
            // It takes its place even while it is empty, so that the grid doesn't jump at the first selection.
            Item {
                width: board.width
                height: bar.height

                PinAndRefreshView {
                    id: bar
                    anchors.horizontalCenter: parent.horizontalCenter
                    visible: !!view.screen.selectedApp.id
                    viewModel: view.screen.viewModel
                }
            }
        }
    }
    Panel {
        anchors.right: parent.right
        width: left.width
        height: parent.height

        ColoredScrollView {
            id: scroller
            anchors { fill: parent; topMargin: 30; bottomMargin: 30; leftMargin: 4; rightMargin: 4 }
            contentHeight: card.height

            ApplicationsSection { id: card; x: Math.round((scroller.width - width) / 2); screen: view.screen; view: scroller }
        }
    }

    ToastOver { toast: view.screen.viewModel.toast; radius: left.radius }
    AppApplicationDialog { dialog: view.screen.appDialog }
    Modal {
        shown: view.screen.showDeleteDialog
        onDismissed: view.screen.showDeleteDialog = false

        DialogCard {
            color: Colors.permissionCard
            title: "Are you sure you want to delete this application?"
            message: "All custom shortcuts and macros linked to this application will be permanently removed."
            buttonText: "DELETE"
            onClicked: view.screen.confirmDeleteApplication()
            onClosed: view.screen.showDeleteDialog = false
        }
    }
    Modal {
        shown: view.screen.macros.alertMessage
        onDismissed: view.screen.macros.alertMessage = ""

        ValidationCard {
            width: 410
            messages: view.screen.macros.alertMessage
            onClosed: view.screen.macros.alertMessage = ""
        }
    }
}
