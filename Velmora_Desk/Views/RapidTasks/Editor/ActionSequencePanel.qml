import QtQuick
import QtQuick.Shapes

// The task as it is so far: its name, its tag and its steps.
Panel {
    id: panel

    required property var screen
    readonly property var sequence: screen.sequence
    readonly property real margin: Metrics.pick(22, 30)

    Heading { id: nameHeading; anchors.left: name.left; y: 25; text: "Name"; Accessible.ignored: true }
    TextBox {
        id: name
        x: panel.margin
        anchors { top: nameHeading.bottom; topMargin: 11 }
        width: Math.min(250, panel.width - 2 * x - tags.width - tags.anchors.leftMargin)
        height: 40
        leftPadding: 10
        rightPadding: 10
        size: 13
        radius: 10
        fill: Colors.cardBackground
        outline: activeFocus ? Colors.toggleOnOrange : fill
        text: panel.screen.rapidNameText
        Accessible.name: "Name"
        onTextEdited: panel.screen.rapidNameText = text
    }

    Heading { anchors.left: tags.left; y: 25; text: "Tag" }
    Row {
        id: tags
        anchors { left: name.right; leftMargin: 20; verticalCenter: name.verticalCenter }
        spacing: 10

        Repeater {
            model: RapidTags.categoryItems

            CategoryChipView {
                required property var modelData

                width: 35
                height: 35
                padding: 0
                radius: 6
                iconSize: 18
                hasHoverLook: false
                item: modelData
                isSelected: panel.screen.selectedCategoryID === item.id
                onClicked: panel.screen.selectedCategoryID = item.id
            }
        }
    }

    Heading { id: heading; anchors { left: name.left; top: name.bottom; topMargin: 36 } text: "Rapid Action Sequence" }
    Rectangle {
        id: area
        anchors { fill: parent; margins: panel.margin; topMargin: heading.y + heading.height + 16 }
        radius: 15
        color: "transparent"
        Accessible.role: Accessible.List
        Accessible.name: "Steps"

        Shape {
            anchors.fill: parent

            ShapePath {
                strokeColor: Colors.chipBorderGray
                strokeWidth: Metrics.line
                strokeStyle: ShapePath.DashLine
                dashPattern: [30 / strokeWidth, 30 / strokeWidth]
                fillColor: "transparent"

                PathSvg {
                    readonly property real across: area.width - 31
                    readonly property real down: area.height - 31

                    path: `M15.5 .5h${across}q15 0 15 15v${down}q0 15-15 15h${-across}q-15 0-15-15v${-down}q0-15 15-15`
                }
            }
        }
        Rectangle {
            anchors.fill: parent
            radius: area.radius
            color: "transparent"
            border.color: Colors.accentOrange
            opacity: panel.sequence.isDropTargetHighlighted ? 1 : 0
            Behavior on opacity { NumberAnimation { duration: 200; easing.type: Easing.InOutQuad } }
        }
        Label {
            anchors.centerIn: parent
            visible: panel.sequence.count === 0
            text: "Drag actions here to\nbuild your sequence"
            size: 20
            lineHeight: 1.2
            color: Colors.secondaryText
            horizontalAlignment: Text.AlignHCenter
        }
        DropTarget {
            onEntered: panel.sequence.dropEntered()
            onExited: panel.sequence.dropExited()
            onDropped: token => panel.sequence.performDrop(token)
        }

        Flickable {
            id: view

            function showEnd() {
                column.forceLayout()
                contentY = Math.max(0, contentHeight - height)
            }

            anchors { fill: parent; margins: 3; leftMargin: 15; rightMargin: 15 }
            contentHeight: column.height
            boundsBehavior: Flickable.StopAtBounds
            clip: true

            Connections { target: panel.sequence; function onAppended() { view.showEnd() } }

            Column {
                id: column
                topPadding: 12
                bottomPadding: 60
                spacing: 10

                Repeater {
                    id: rows
                    model: panel.sequence.rows

                    ActionSequenceRow {
                        width: view.width
                        sequence: panel.sequence
                        onMovedTo: place => rows.itemAt(place).forceActiveFocus(Qt.TabFocusReason)
                    }
                }
            }
        }
    }

    component Heading: Label { leftPadding: 4; size: 16 }
}
