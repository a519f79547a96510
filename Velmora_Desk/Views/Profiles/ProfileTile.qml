import QtQuick

// A profile. What can be done to it shows while the pointer or the keyboard is on it.
Item {
    id: tile

    required property var entry
    signal chosen
    signal edited
    signal deleted

    width: 120
    height: 136

    component Action: PictureButton {
        width: 35
        height: 20
        padding: 4
        background: Rectangle { radius: 5; color: Colors.cardBackground }
    }

    HoverHandler { id: hover }

    Choice {
        id: portrait
        anchors.horizontalCenter: parent.horizontalCenter
        y: 2
        width: 75
        height: 75
        radius: 20
        text: tile.entry.name
        isSelected: tile.entry.isCurrent
        contentItem: Item { Picture { anchors.fill: parent; name: tile.entry.isCurrent ? "current_user" : "profile_1" } }
        scale: down ? 0.94 : hovered ? 1.04 : 1
        Behavior on scale { NumberAnimation { duration: 120; easing.type: Easing.OutQuad } }
        onClicked: tile.chosen()

        Tooltip { shown: (hover.hovered || portrait.visualFocus) && name.truncated; text: tile.entry.name }
    }
    Label {
        id: name
        anchors.horizontalCenter: parent.horizontalCenter
        y: 84
        width: Math.min(Math.max(implicitWidth, 83), tile.width)
        padding: 4
        text: tile.entry.name
        size: 12
        horizontalAlignment: Text.AlignHCenter
        maximumLineCount: 1
        elide: Text.ElideRight
        background: Rectangle { radius: 5; color: Colors.cardBackground }
        Accessible.ignored: true
    }
    Row {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom }
        spacing: Metrics.spacing
        opacity: hover.hovered || portrait.visualFocus || edit.visualFocus || remove.visualFocus ? 1 : 0
        Behavior on opacity { NumberAnimation { duration: 100; easing.type: Easing.InOutQuad } }

        Action { id: edit; picture: "profile_edit"; text: "Edit " + tile.entry.name; onClicked: tile.edited() }
        Action { id: remove; picture: "profile_delete"; text: "Delete " + tile.entry.name; onClicked: tile.deleted() }
    }
}
