import QtQuick

// A card whose header opens it. Its body exists only meanwhile, and is as wide as the card.
Rectangle {
    id: section

    property string title
    property real titleSize: 20
    property string headerName: title + " section" // to a screen reader
    property alias headerHeight: header.height
    property string iconName
    property real iconSize: 35
    property bool isExpanded: false
    default property alias body: body.sourceComponent
    signal toggled

    width: parent.width
    height: header.height + (isExpanded ? body.height : 0)
    radius: 16
    color: Colors.cardBackground
    border { color: hover.hovered || isExpanded ? Colors.surfaceGray : color; width: 2.5 }
    clip: true
    Behavior on height { NumberAnimation { duration: Metrics.animation; easing.type: Easing.InOutQuad } }

    HoverHandler { id: hover }

    Pressable {
        id: header
        width: parent.width
        height: 35 + 2 * Metrics.padding
        radius: section.radius
        text: section.title
        Accessible.name: section.headerName
        Accessible.description: section.isExpanded ? "Open" : "Folded"
        onClicked: section.toggled()

        Picture {
            x: 40 - width / 2
            anchors.verticalCenter: parent.verticalCenter
            width: section.iconSize
            height: width
            name: section.iconName
        }
        Label { x: 71; anchors.verticalCenter: parent.verticalCenter; text: section.title; size: section.titleSize }
        Picture {
            anchors { right: parent.right; rightMargin: 24; verticalCenter: parent.verticalCenter }
            width: 35
            height: 35
            name: section.isExpanded ? "up_arrow" : "down_arrow"
        }
    }
    Loader {
        id: body
        y: header.height
        width: parent.width
        active: section.isExpanded
    }
}
