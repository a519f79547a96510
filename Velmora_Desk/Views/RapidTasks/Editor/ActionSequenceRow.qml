import QtQuick

// One step. It is moved by dragging it onto another one, or with the arrow keys.
Choice {
    id: row

    required property var entry
    required property int index
    property var sequence

    // The person has moved the step with the keyboard, which should stay on it.
    signal movedTo(int place)

    function move(by) {
        if (sequence.moveSequenceRow(index, by))
            movedTo(index + by)
    }

    height: 55
    radius: 20
    text: number.text + " " + entry.name
    Accessible.description: "The arrow keys move it"
    Keys.onUpPressed: move(-1)
    Keys.onDownPressed: move(1)
    onClicked: sequence.logSelectedAction(entry.id)

    background: Rectangle {
        radius: row.radius
        color: target.isTargeted ? Qt.alpha(Colors.accentOrange, 0.3) : row.hovered ? "black" : Colors.borderGray
        border.color: target.isTargeted ? Colors.accentOrange : row.hovered ? "white" : color
    }

    Label {
        id: number
        x: 30
        anchors.verticalCenter: parent.verticalCenter
        text: row.index + 1 + "."
        size: 15
    }
    Label {
        anchors { fill: parent; leftMargin: 66; rightMargin: 84 }
        text: row.entry.name
        size: 15
        horizontalAlignment: Text.AlignHCenter
        verticalAlignment: Text.AlignVCenter
        wrapMode: Text.Wrap
        maximumLineCount: 2
        elide: Text.ElideRight
    }
    Row {
        anchors { right: parent.right; rightMargin: 20; verticalCenter: parent.verticalCenter }
        spacing: 8

        PictureButton {
            readonly property bool takesEachClick: true // nothing is lost before the task is saved

            width: 24
            height: 24
            picture: hovered ? "delete_hover" : "delete_icon"
            text: "Delete step " + (row.index + 1)
            onClicked: row.sequence.deleteSelectedAction(row.entry.id)
        }
        Picture { width: 24; height: 24; name: "category_icon" }
    }

    DragSource { token: row.entry.id }
    DropTarget { id: target; onDropped: token => row.sequence.applyRowDrop(token, row.entry.id) }
}
