import QtQuick

// One panel with a column of wide cards that scrolls.
Panel {
    id: page

    default property alias cards: column.data

    ColoredScrollView {
        anchors { fill: parent; margins: 4 }
        contentHeight: column.height

        Column {
            id: column
            x: 26
            width: page.width - 60
            topPadding: 16
            bottomPadding: 16
            spacing: 14
        }
    }
}
