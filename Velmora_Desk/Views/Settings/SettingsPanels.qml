import QtQuick

// Two panels side by side: a picture, and a column of cards that scrolls.
Item {
    id: panels

    property alias art: art.data
    default property alias cards: column.data

    Panel {
        id: art
        width: Math.floor((panels.width - Metrics.gap) / 2)
        height: panels.height
        clip: true
    }
    Panel {
        anchors.right: parent.right
        width: art.width
        height: panels.height

        ColoredScrollView {
            id: view
            anchors { fill: parent; margins: 4 }
            contentHeight: column.height

            Column {
                id: column
                x: (view.width - width) / 2
                width: Math.min(Metrics.pick(482, 502), view.width - 30)
                topPadding: 30
                bottomPadding: 35
                spacing: 20
            }
        }
    }
}
