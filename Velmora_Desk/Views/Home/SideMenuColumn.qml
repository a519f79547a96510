import QtQuick

// The menu: the main screens, or the settings of the device. A narrow one has no room for titles; they show up where the
// pointer is.
Panel {
    id: column

    required property var menu
    readonly property real unit: Math.round(height * 0.024)

    component MenuRow: Choice {
        id: row

        width: parent.width
        height: 30 + 2 * column.unit
        leftPadding: 12 + column.unit
        isSelected: text === column.menu.selectedMenuItem
        onClicked: column.menu.chooseRow(text)

        background: Rectangle {
            radius: 10
            color: row.isSelected ? Colors.accentOrange : row.hovered ? Colors.menuHighlightOrange : "transparent"
        }
    }

    Column {
        anchors { fill: parent; margins: column.unit }
        spacing: column.unit
        visible: !column.menu.isInSettings

        Repeater {
            model: [
                { title: "Home", icon: "homeIcon" },
                { title: "Personalize", icon: "personalizeIcon" },
                { title: "Applications", icon: "applicationIcon" },
                { title: "Nav Swipe", icon: "touchpadIcon" },
                { title: "Rapid Tasks", icon: "rapidtaskIcon" },
                { title: "Inputs", icon: "keyboardIcon" },
            ]

            MenuRow {
                id: entry
                text: modelData.title

                contentItem: Item {
                    Picture {
                        anchors.verticalCenter: parent.verticalCenter
                        width: 30
                        height: 30
                        name: modelData.icon
                    }
                    Label {
                        anchors.verticalCenter: parent.verticalCenter
                        x: 46
                        text: entry.text
                        size: 18
                        opacity: column.menu.isWide ? 1 : 0
                        visible: opacity > 0
                        Behavior on opacity { NumberAnimation { duration: 150 } }
                    }
                }

                Tooltip {
                    x: parent.width + Metrics.spacing
                    y: Math.round((parent.height - height) / 2)
                    text: entry.text
                    shown: (entry.hovered || entry.visualFocus) && !column.menu.isWide
                }
            }
        }
    }

    Column {
        anchors { fill: parent; margins: column.unit }
        spacing: 12
        visible: column.menu.isInSettings

        Repeater {
            model: column.menu.settingsItems

            MenuRow {
                id: setting
                text: modelData
                leftPadding: 16
                height: 54

                contentItem: Label {
                    text: setting.text
                    size: 18
                    verticalAlignment: Text.AlignVCenter
                    elide: Text.ElideRight
                }
            }
        }
    }

    Column {
        x: Math.round(2 * column.unit + 27 - width / 2) // below the icons
        anchors { bottom: parent.bottom; bottomMargin: column.unit + 6 }
        spacing: 1
        visible: !column.menu.isInSettings

        Picture {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 24
            height: 24
            name: "connected"
        }
        Label { text: "Connected"; size: 10 }
    }
}
