import QtQuick

// All that can become a step of a task.
Panel {
    id: panel

    required property var screen
    readonly property var catalogue: screen.catalogue
    readonly property var editors: screen.editors
    readonly property real cardWidth: Metrics.pick(450, 470) + 2 * Metrics.padding

    Flickable {
        // It ends at the button that floats over it: what the keyboard reaches is never hidden.
        anchors { fill: parent; topMargin: 25; bottomMargin: 85 }
        contentHeight: column.height
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        Column {
            id: column
            anchors.horizontalCenter: parent.horizontalCenter
            width: panel.cardWidth
            bottomPadding: 20
            spacing: 20

            FoldingCard {
                title: "System Actions"
                iconName: "system_action"
                isExpanded: panel.catalogue.isExpandedSystemAction
                onToggled: panel.catalogue.isExpandedSystemAction = !isExpanded

                SystemActionList {
                    catalogue: panel.catalogue
                    onTaken: id => panel.screen.sequence.performDrop(id)
                }
            }
            FoldingCard {
                title: "Applications"
                iconName: "applicationIcon"
                iconSize: 30
                isExpanded: panel.catalogue.isExpandedApplicationSection
                onToggled: panel.catalogue.isExpandedApplicationSection = !isExpanded

                RapidApplicationGrid {
                    applications: panel.catalogue.applications
                    onChosen: name => panel.screen.addApplicationAction(name)
                    onAddClicked: panel.screen.appDialog.open()
                    onClicked: panel.catalogue.isExpandedApplicationSection = false
                }
            }
            FoldingCard {
                title: "Macro"
                iconName: "macro_icon"
                isExpanded: panel.editors.isExpandedMacrosSection
                onToggled: panel.editors.toggleMacroSection()

                MacroActionEditor { editors: panel.editors }
            }
            TextActionEditor { width: parent.width; editors: panel.editors }
            DelayActionEditor { width: parent.width; editors: panel.editors }
        }
    }
}
