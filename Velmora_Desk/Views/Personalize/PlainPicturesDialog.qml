import QtQuick
import QtQuick.Templates as T
import Qt.labs.folderlistmodel

// Folders and their pictures, for a desktop that has no file dialog. Qt's stand-in for one takes a single file, and
// crashes when its window ends.
FocusScope {
    id: dialog

    property string title
    property url folder // the model does not always tell when its own has changed
    property var chosen: []

    signal accepted(var files)
    signal rejected

    implicitWidth: 620
    implicitHeight: 520
    Accessible.role: Accessible.Dialog
    Accessible.name: title

    FolderListModel {
        id: files
        folder: dialog.folder

        nameFilters: ["*.png", "*.jpg", "*.jpeg", "*.tif", "*.tiff"]
        caseSensitive: false
        sortCaseSensitive: false
        showDirsFirst: true
        showOnlyReadable: true
    }

    Rectangle { anchors.fill: parent; radius: 20; color: Colors.cardBackground; border { color: Colors.surfaceGray; width: 2.5 } }

    PictureButton {
        x: 24
        y: 24
        width: 30
        height: 30
        picture: "up_arrow"
        text: "Parent folder"
        onClicked: if (String(files.parentFolder)) dialog.folder = files.parentFolder
    }
    Label { x: 66; y: 32; width: parent.width - 90; size: 16; elide: Text.ElideLeft; text: decodeURIComponent(dialog.folder).replace("file://", "") }

    ListView {
        anchors { fill: parent; margins: 20; topMargin: 68; bottomMargin: 80 }
        model: files
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        T.ScrollBar.vertical: ColoredScrollBar {}

        delegate: Pressable {
            id: row

            required property int index
            required property string fileName
            required property url fileUrl
            required property bool fileIsDir
            readonly property string address: fileUrl

            width: ListView.view.width - 12
            height: 38
            text: fileName
            checkable: !fileIsDir
            isChecked: dialog.chosen.includes(address)
            Accessible.onToggleAction: press()
            onVisualFocusChanged: if (visualFocus) ListView.view.currentIndex = index // from where the arrow keys go on
            onClicked: {
                if (fileIsDir)
                    dialog.folder = fileUrl
                else
                    dialog.chosen = isChecked ? dialog.chosen.filter(file => file !== address) : dialog.chosen.concat(address)
            }

            background: Rectangle { radius: 10; color: row.isChecked ? Colors.accentOrange : row.hovered ? Colors.surfaceGray : "transparent" }
            contentItem: Item {
                Picture { x: 8; y: 8; width: 22; height: 22; name: row.fileIsDir ? "folder" : "wallpaper" }
                WidgetText { x: 42; y: 13; width: parent.width - 50; text: row.text; elide: Text.ElideMiddle }
            }
        }
    }

    Row {
        anchors { right: parent.right; bottom: parent.bottom; margins: 20 }
        spacing: 14

        WhiteButton { isSmall: true; text: "Cancel"; onClicked: dialog.rejected() }
        WhiteButton { isSmall: true; text: "Open"; enabled: dialog.chosen.length > 0; onClicked: dialog.accepted(dialog.chosen) }
    }
}
