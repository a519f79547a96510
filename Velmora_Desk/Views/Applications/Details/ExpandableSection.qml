import QtQuick

// A card that a click opens and closes. Its content exists only while it is open.
Rectangle {
    id: card

    property string title
    property bool isExpanded
    property alias accessory: beside.data // in the header, before the arrow
    property alias content: body.sourceComponent
    signal toggled

    height: 76 + (isExpanded ? body.height + Metrics.padding : 0)
    radius: 22
    color: Colors.panelBackground

    MouseArea { anchors.fill: parent; onClicked: card.toggled() }
    Label { x: 24; anchors.verticalCenter: arrow.verticalCenter; text: card.title; size: 22; Accessible.name: card.title + " section" }
    Row { id: beside; anchors { right: arrow.left; rightMargin: 16; verticalCenter: arrow.verticalCenter } }
    PictureButton {
        id: arrow
        anchors { right: parent.right; rightMargin: 22 }
        y: 20
        width: 40
        height: 35
        picture: card.isExpanded ? "up_arrow" : "down_arrow"
        text: (card.isExpanded ? "Collapse " : "Expand ") + card.title
        onClicked: card.toggled()
    }
    Loader {
        id: body
        anchors.horizontalCenter: parent.horizontalCenter
        y: 76
        width: 400
        active: card.isExpanded
        onLoaded: opening.restart()

        NumberAnimation on opacity { id: opening; running: false; from: 0; to: 1; duration: 200; onFinished: Scrolling.reveal(card) }
    }
}
