import QtQuick

// What the device shows above the shortcuts. Here it is only a picture.
Column {
    id: toolbar

    spacing: 12

    Picture { width: toolbar.width; height: 25; name: "nav_bar" }
    Picture { x: 10; width: toolbar.width - 20; height: 63; name: "slider" }
    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        topPadding: 6
        spacing: 25

        ActionButton { picture: "copy_application" }
        ActionButton { picture: "paste_application" }
        ActionButton { picture: "cut_application" }
        ActionButton { width: Metrics.pick(70, 90); picture: "delete_icon"; Accessible.name: "Delete button" }
    }

    component ActionButton: Rectangle {
        property alias picture: icon.name

        width: 100
        height: 60
        radius: 15
        color: "transparent"
        border.color: "#80FFFFFF"
        Accessible.role: Accessible.Graphic
        Accessible.name: picture + " button"

        Picture { id: icon; anchors.centerIn: parent; width: 32; height: 32 }
    }
}
