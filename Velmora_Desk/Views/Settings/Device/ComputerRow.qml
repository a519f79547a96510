import QtQuick

// A computer that the device is paired with.
Rectangle {
    id: row

    required property var entry
    required property int index
    signal asked
    signal forgotten

    width: parent.width
    height: Math.max(75, name.height + 24)
    radius: 20
    color: Colors.micPanelGray

    Label { id: place; x: 20; anchors.verticalCenter: parent.verticalCenter; text: row.index + 1 + "."; size: 20 }
    Label {
        id: name
        anchors { left: place.right; right: icons.left; margins: 10; verticalCenter: parent.verticalCenter }
        text: row.entry.name // whole: computers' names often differ only at their end
        size: 20
        wrapMode: Text.Wrap
    }
    Row {
        id: icons
        anchors { right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
        spacing: 6

        PictureButton { width: 35; height: 35; padding: 5; picture: "info_icon"; text: "About " + row.entry.name; onClicked: row.asked() }
        Picture {
            anchors.verticalCenter: parent.verticalCenter
            width: 28
            height: 28
            name: row.entry.isConnected ? "ble_green" : "ble_grey"
            Accessible.role: Accessible.Graphic
            Accessible.name: row.entry.name + (row.entry.isConnected ? " is connected" : " is not connected")
        }
        PictureButton {
            width: 35
            height: 35
            padding: 6
            picture: "unlink"
            text: "Forget " + row.entry.name
            opacity: row.entry.isConnected ? 1 : 0.4
            onClicked: row.forgotten()
        }
    }
}
