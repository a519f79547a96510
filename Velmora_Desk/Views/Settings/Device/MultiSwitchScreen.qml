import QtQuick

SettingsPanels {
    id: view

    required property var screen

    art: PulsingEmblem {
        anchors.fill: parent
        baseSize: 450
        coreSize: 150
        coreSwell: 1.5
        rippleSize: 200

        Picture { anchors.centerIn: parent; width: 80; height: 80; name: "multi_connect" }
    }

    PanelCard {
        id: card
        iconName: "computer"
        title: "Devices"
        isExpanded: view.screen.isExpandedDevice
        onFlipped: view.screen.isExpandedDevice = !isExpanded

        ColoredScrollView {
            width: parent.width + 14 // the scroll bar runs beside the rows
            maxHeight: 300
            contentHeight: rows.height

            MouseArea { anchors.fill: rows; onClicked: card.flipped() } // the scroll area would keep a click from the card
            Column {
                id: rows
                width: parent.width - 14
                spacing: 14

                Repeater {
                    model: view.screen.computers
                    ComputerRow {
                        onAsked: view.screen.logPCName(entry.name)
                        onForgotten: view.screen.forgetPC(entry.bleNo)
                    }
                }
            }
        }
        Label {
            width: parent.width
            visible: view.screen.computers.count === 0
            padding: 10
            text: "No Data Available."
            size: 18
            color: Colors.secondaryText
            horizontalAlignment: Text.AlignHCenter
        }
    }
}
