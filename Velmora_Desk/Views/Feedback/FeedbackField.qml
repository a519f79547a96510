import QtQuick

// A title, and below it a box with an icon and the place to type.
Column {
    id: field

    property alias title: title.text
    property alias icon: icon.name
    property alias boxHeight: box.height
    property bool isFocused
    default property alias editor: place.data

    width: parent.width
    spacing: Metrics.spacing

    Row {
        spacing: Metrics.spacing

        Rectangle { width: 3; height: 15; radius: 1.5; color: Colors.toggleOnOrange }
        Label { id: title }
    }
    Rectangle {
        id: box
        width: parent.width
        height: 48
        radius: 14
        color: "#131313"
        border { color: field.isFocused ? "#B3FF6606" : "#2A2A2A"; width: 1 }

        Picture { id: icon; x: 18; y: 14; width: 20; height: 20 }
        Item { id: place; anchors { fill: parent; leftMargin: 52; rightMargin: 8 } }
    }
}
