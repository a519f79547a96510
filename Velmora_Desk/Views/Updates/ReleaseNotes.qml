import QtQuick

// What is new in an update, and below it the updates that come after.
ColoredScrollView {
    id: view

    property var notes
    property var upNext

    barColor: "white"
    contentHeight: lines.height
    activeFocusOnTab: contentHeight > height
    Accessible.role: Accessible.List
    Accessible.name: "Release notes"
    Keys.onUpPressed: contentY = Math.max(0, contentY - 26)
    Keys.onDownPressed: contentY = Math.max(0, Math.min(contentHeight - height, contentY + 26))

    Rectangle { parent: view; anchors.fill: parent; visible: view.activeFocus; radius: 10; color: "transparent"; border { color: "white"; width: 2 } }
    Column {
        id: lines
        x: 6 // clear of the ring
        width: view.width - x - Metrics.padding
        topPadding: 4
        spacing: 6

        Repeater {
            model: view.notes

            Row {
                id: note

                required property string modelData

                width: parent.width
                spacing: 10

                Picture { width: 20; height: 20; name: "check_image" }
                Label { width: note.width - x; topPadding: 4; text: note.modelData; size: 13; wrapMode: Text.Wrap }
            }
        }
        Item {
            width: parent.width
            height: 13
            visible: view.upNext.length > 0
            Rectangle { y: 6; width: parent.width; height: Metrics.line; opacity: 0.3 }
        }
        Repeater {
            model: view.upNext.length > 0 ? ["Up next"].concat(Array.from(view.upNext)) : []

            Label {
                required property string modelData

                text: modelData
                size: 11
                opacity: 0.7
            }
        }
    }
}
