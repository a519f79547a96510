import QtQuick

// A wallpaper to choose, and, if it is the user's own, to delete.
Choice {
    id: item

    required property var entry
    readonly property real side: Metrics.pick(200, 210)
    readonly property bool isPointedAt: hovered || visualFocus

    signal deleted

    width: 220
    height: side + 46
    radius: 20
    text: entry.label
    isSelected: entry.isBackground
    Keys.onDeletePressed: deleted()

    contentItem: Item {
        // It rises from a white plate.
        Rectangle {
            x: picture.x + 5
            y: picture.y - 5
            width: item.side
            height: item.side
            radius: 20
            opacity: item.isPointedAt ? 1 : 0
            Behavior on opacity { NumberAnimation { duration: 200; easing.type: Easing.InOutQuad } }
        }
        // Until the picture is there, and in its place when it can't be had.
        QbFilesImageView {
            anchors.fill: picture
            radius: 20
            visible: picture.status !== Image.Ready
            fileName: item.entry.picture.toString() ? "" : item.entry.imageName
        }
        WallpaperPicture {
            id: picture

            x: (item.width - item.side) / 2
            y: 6
            width: item.side
            height: item.side
            source: item.entry.picture
        }
        Rectangle {
            anchors { fill: picture; margins: -1 }
            radius: 21
            color: "transparent"
            border { color: "white"; width: 3 }
            visible: item.isPointedAt
        }
        WidgetText {
            anchors { top: picture.bottom; topMargin: 12; left: picture.left; right: picture.right }
            text: item.text
            elide: Text.ElideRight
            horizontalAlignment: Text.AlignHCenter
        }
    }

    PictureButton {
        x: picture.x - 3
        y: picture.y - 3
        width: 30
        height: 30
        visible: item.isPointedAt && !item.entry.isDefault
        focusPolicy: Qt.NoFocus
        picture: "delete_icon_hover"
        text: "Delete " + item.text
        onClicked: item.deleted()
    }
}
