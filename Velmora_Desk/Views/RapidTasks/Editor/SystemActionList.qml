import QtQuick

// The system's actions, to be searched and dragged into the sequence.
Item {
    id: list

    property var catalogue

    // The person has chosen an action without the pointer, and can't drag.
    signal taken(string id)

    height: 550

    SearchField {
        id: search
        anchors.horizontalCenter: parent.horizontalCenter
        y: 8
        width: Metrics.pick(430, 450)
        height: 55
        radius: 16
        fill: "black"
        outline: activeFocus ? Colors.toggleOnOrange : placeholderTextColor
        outlineWidth: 2.5
        text: list.catalogue.text
        onTextEdited: list.catalogue.text = text
    }
    Label {
        anchors { horizontalCenter: parent.horizontalCenter; top: view.top; topMargin: 50 }
        visible: search.text && rows.count === 0
        text: "No result found"
        size: 16
    }
    Flickable {
        id: view
        anchors { left: search.left; right: search.right; top: search.bottom; topMargin: 16; bottom: parent.bottom; bottomMargin: 3 }
        contentHeight: column.height
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        Column {
            id: column
            bottomPadding: 60
            spacing: 10

            Repeater {
                id: rows
                model: list.catalogue.filteredSystemActions

                Pressable {
                    id: row

                    required property var entry

                    width: view.width
                    height: 55
                    radius: 20
                    text: entry.name
                    focusPolicy: Qt.TabFocus
                    onClicked: if (visualFocus) list.taken(entry.id)

                    background: Rectangle { radius: row.radius; color: "black" }

                    Picture { x: 14; anchors.verticalCenter: parent.verticalCenter; width: 24; height: 24; name: "category_icon" }
                    Label { x: 50; anchors.verticalCenter: parent.verticalCenter; text: row.text }
                    DragSource { token: row.entry.id }
                }
            }
        }
    }
}
