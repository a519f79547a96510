import QtQuick

// A card of the catalogue that is always open, with the button that adds its step at the lower right.
Rectangle {
    id: card

    property alias title: title.text
    property alias addText: add.text
    property real addMargin: Metrics.padding // below the button
    default property alias content: content.data
    signal added

    radius: 16
    color: Colors.cardBackground

    Label { id: title; x: 22; y: 22; size: 20; Accessible.ignored: true }
    Item {
        id: content
        anchors { fill: parent; margins: Metrics.padding; topMargin: 62 }
    }
    Pressable {
        id: add

        readonly property bool takesEachClick: true

        anchors { right: content.right; bottom: parent.bottom; bottomMargin: card.addMargin }
        width: 37
        height: 37
        radius: 18.5
        focusPolicy: Qt.TabFocus
        onClicked: card.added()

        background: Rectangle { radius: add.radius; color: Colors.accentOrange }

        Picture {
            x: add.hovered ? 11 : 9
            y: 12
            width: 18
            height: 13
            name: "enter_macro"
            Behavior on x { NumberAnimation { duration: 200; easing.type: Easing.InOutQuad } }
        }
    }
}
