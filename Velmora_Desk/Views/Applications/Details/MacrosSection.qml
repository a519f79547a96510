import QtQuick

ExpandableSection {
    id: section

    required property var macros
    required property var grid

    title: "Macros"
    isExpanded: macros.isExpanded
    onToggled: macros.setExpanded(!isExpanded)

    accessory: PictureButton {
        width: 25
        height: 25
        visible: section.macros.selectedMacroID
        picture: hovered ? "delete_hover" : "delete_icon"
        text: "Delete macro"
        onClicked: section.macros.deleteSelectedMacro()
    }
    content: Column {
        spacing: 10

        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 6

            Picture { width: 12; height: 12; visible: tiles.count; name: "info_icon" }
            Label { text: tiles.count ? "Drag and drop" : "Create Macros"; size: tiles.count ? 11 : 14; color: Colors.secondaryText }
        }
        ColoredScrollView {
            width: parent.width
            maxHeight: 300
            contentHeight: cells.height

            Grid {
                id: cells
                x: 12
                columns: 4
                spacing: 12
                topPadding: 4
                bottomPadding: 8

                Repeater {
                    id: tiles
                    model: section.macros.tiles

                    ToolsActionItemView {
                        grid: section.grid
                        isChosen: entry.id === section.macros.selectedMacroID
                        onClicked: section.macros.toggleMacroSelection(entry.id)
                    }
                }
                AddMacroTileView {
                    isActive: section.macros.isCreating
                    onClicked: section.macros.toggleCreation()
                    onIsActiveChanged: if (!isActive) forceActiveFocus() // the form had the keyboard
                }
            }
        }
        Loader {
            width: parent.width
            active: section.macros.isCreating
            visible: active
            sourceComponent: MacroCreationForm { macros: section.macros }
        }
    }
}
