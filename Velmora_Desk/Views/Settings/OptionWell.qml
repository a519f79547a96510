import QtQuick

// The dark ground on which the options of an open card lie. It scrolls when they are higher than `maxHeight`.
Rectangle {
    id: well

    property alias maxHeight: view.maxHeight
    default property alias options: column.data

    width: parent.width
    implicitHeight: view.height + 2 * Metrics.padding
    radius: 16
    color: Colors.panelBackground

    ColoredScrollView {
        id: view
        y: Metrics.padding
        width: well.width - 3
        contentHeight: column.height

        Column {
            id: column
            x: Metrics.padding
            width: well.width - 2 * x
            spacing: 14
        }
    }
}
