import QtQuick
import QtQuick.Templates as T

Panel {
    id: list

    required property var screen

    Item {
        id: header
        anchors { left: parent.left; right: parent.right; top: parent.top; margins: 25; leftMargin: 30 }
        height: 54

        SearchField {
            id: search
            width: 390
            height: parent.height
            radius: 16
            outline: activeFocus ? Colors.toggleOnOrange : placeholderTextColor
            text: list.screen.searchText
            onTextEdited: list.screen.searchText = text
        }
        Row {
            anchors { left: search.right; leftMargin: 25; verticalCenter: parent.verticalCenter }
            spacing: 12

            Repeater {
                model: RapidTags.categoryItems

                CategoryChipView {
                    required property var modelData

                    item: modelData
                    isSelected: list.screen.selectedCategoryID === item.id
                    onClicked: list.screen.selectCategoryChip(item.id)
                }
            }
        }
        Pressable {
            id: create
            anchors { right: goToRapid.left; rightMargin: 25; verticalCenter: parent.verticalCenter }
            width: 165
            height: 45
            radius: 5
            text: "Create rapid task"
            onClicked: list.screen.openCreateScreen()

            background: Rectangle { radius: create.radius; color: Colors.menuHighlightOrange }

            Row {
                anchors.centerIn: parent
                spacing: 10

                Picture { anchors.verticalCenter: parent.verticalCenter; width: 18; height: 18; name: "create_rapid" }
                Label { anchors.verticalCenter: parent.verticalCenter; text: "Rapid Tasks"; size: 15 }
            }
        }
        GoToRapidButton {
            id: goToRapid
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            onClicked: list.screen.openPersonalizeFromRapid()
        }
    }

    GridView {
        id: grid

        readonly property real cardSize: Metrics.pick(230, 250)

        anchors { left: header.left; top: header.bottom; topMargin: 15; bottom: parent.bottom; bottomMargin: 2 }
        width: 4 * cellWidth
        topMargin: 25
        cellWidth: cardSize + 25
        cellHeight: cellWidth
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        currentIndex: -1
        model: list.screen.visibleTasks
        T.ScrollBar.vertical: ColoredScrollBar {}

        delegate: RapidTaskCard {
            required property int index

            width: grid.cardSize
            height: grid.cardSize
            onVisualFocusChanged: if (visualFocus) grid.currentIndex = index // from where the arrow keys go on
            onClicked: list.screen.clickTask(entry.id)
            onCopyClicked: list.screen.copyTaskAndSync(entry.id)
            onDeleteClicked: list.screen.requestDelete(entry.id)
        }
    }

    Label {
        anchors.centerIn: parent
        visible: grid.count === 0 && !list.screen.isLoading
        text: "No Rapid Task Found!"
        size: 22
        color: Colors.secondaryText
    }
    RotatingLoader { anchors.centerIn: parent; visible: list.screen.isLoading }

    Modal {
        shown: list.screen.deleteItem
        onDismissed: list.screen.cancelDelete()

        DialogCard {
            color: Colors.permissionCard
            title: list.screen.deleteProblem || "Are you sure you want to delete this Rapid item?"
            message: list.screen.deleteProblem ? "" : "All custom RapidAutomations linked to this rapid will be permanently removed."
            buttonText: list.screen.deleteProblem ? "" : "DELETE"
            onClicked: list.screen.confirmDelete()
            onClosed: list.screen.cancelDelete()
        }
    }
}
