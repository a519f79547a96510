import QtQuick

// The shortcuts that the selected application offers.
ExpandableSection {
    id: section

    required property var screen

    title: "Tools/ Actions"
    isExpanded: screen.isExpandedTools
    onToggled: screen.toggleTools()

    content: ColoredScrollView {
        height: 300
        contentHeight: found.height

        Column {
            id: found
            x: 8
            width: 376
            spacing: 22
            topPadding: 4

            SearchField {
                width: parent.width
                height: 55
                radius: 16
                outline: activeFocus ? Colors.toggleOnOrange : "#8E8E93"
                text: section.screen.toolSearch
                onTextEdited: section.screen.toolSearch = text
            }
            Grid {
                columns: 4
                spacing: 12
                bottomPadding: 6

                Repeater {
                    model: section.screen.tools

                    ToolsActionItemView {
                        grid: section.screen.grid
                        isDraggable: !entry.isAlreadySelected
                        onClicked: if (visualFocus) add() // without the pointer nobody can drag
                    }
                }
            }
            Label {
                anchors.horizontalCenter: parent.horizontalCenter
                width: 300
                topPadding: 50
                visible: !section.screen.tools.count
                horizontalAlignment: Text.AlignHCenter
                text: "No Results, Time to Create a New Shortcut"
                size: 18
                color: Colors.secondaryText
                wrapMode: Text.Wrap
                lineHeight: 1.25
            }
        }
    }
}
