import QtQuick

// One task of the list.
Pressable {
    id: card

    required property var entry

    readonly property bool takesEachClick: true // the second of a double click runs it
    signal copyClicked
    signal deleteClicked

    text: entry.name
    Accessible.description: summary.text + " Press once to edit, twice to run"

    background: Rectangle {
        radius: card.radius
        color: Colors.cardBackground
        border { color: card.hovered ? Colors.surfaceGray : Colors.popupBackground; width: 2.5 }
        Behavior on border.color { ColorAnimation { duration: Metrics.animation } }
    }

    Picture { x: 18; y: 18; width: 22; height: 22; name: RapidTags.iconOf(card.entry.categoryId) }
    Picture {
        anchors.horizontalCenter: parent.horizontalCenter
        y: Metrics.pick(72, 82)
        width: 140
        height: 20
        name: "rapid_category"
    }
    Label {
        anchors { left: parent.left; leftMargin: 16; right: parent.right; rightMargin: 8; bottom: summary.top; bottomMargin: 16 }
        text: card.entry.name
        size: 21
        color: Colors.lightText
        wrapMode: Text.Wrap
        maximumLineCount: 2
        elide: Text.ElideRight
    }
    Label {
        id: summary
        x: 16
        y: card.height - 50
        width: card.width - 30
        text: card.entry.summary + "."
        size: 11
        color: Colors.lightText
        lineHeight: 1.25
        wrapMode: Text.Wrap
        maximumLineCount: 2
        elide: Text.ElideRight
    }
    RapidTaskCardMenu {
        anchors { right: parent.right; rightMargin: 10; top: parent.top; topMargin: 12 }
        taskName: card.entry.name
        onCopyClicked: card.copyClicked()
        onDeleteClicked: card.deleteClicked()
    }
}
