import QtQuick

// All that belongs to the selected application.
Column {
    id: details

    required property var screen
    property real room // its height, if its content allows: then only the content scrolls, not the card as well

    topPadding: 8
    spacing: Metrics.spacing

    Rectangle { anchors.horizontalCenter: parent.horizontalCenter; width: 430; height: Metrics.line; color: "white" }
    ColoredScrollView {
        width: details.width
        height: Math.max(320, Math.min(480, details.room - y))
        contentHeight: sections.height

        Column {
            id: sections
            x: Math.round((parent.width - width) / 2)
            width: 428
            spacing: 16
            bottomPadding: 20

            Item {
                width: parent.width
                height: 81

                ApplicationPicture { id: icon; y: 12; width: 65; source: details.screen.selectedApp.picture ?? "" }
                Label {
                    anchors { left: icon.right; right: trash.left; margins: 12; verticalCenter: icon.verticalCenter }
                    text: details.screen.selectedApp.name ?? ""
                    size: 22
                    horizontalAlignment: Text.AlignLeft
                    elide: Text.ElideRight
                }
                PictureButton {
                    id: trash
                    anchors { right: parent.right; rightMargin: 4; verticalCenter: icon.verticalCenter }
                    width: 35
                    height: 35
                    picture: hovered ? "delete_hover" : "delete_icon"
                    text: "Delete application"
                    onClicked: details.screen.showDeleteDialog = true
                }
            }
            ShortcutEnableView { width: parent.width; viewModel: details.screen.viewModel }
            ToolsSection { width: parent.width; visible: details.screen.hasTools; screen: details.screen }
            MacrosSection { width: parent.width; macros: details.screen.macros; grid: details.screen.grid }
        }
    }
}
