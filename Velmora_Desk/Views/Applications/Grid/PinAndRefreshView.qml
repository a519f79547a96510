import QtQuick

// Pins the selected application to the device's drawer, and gives it back its first shortcuts.
Row {
    id: bar

    required property var viewModel

    spacing: Metrics.spacing

    CustomToggle {
        height: 25
        circleSize: 20
        text: "Pin To App Drawer Widget"
        isOn: bar.viewModel.isAppPinToDrawer
        onSwitched: on => bar.viewModel.setPinToDrawer(on)
    }
    Label { anchors.verticalCenter: parent.verticalCenter; rightPadding: 15; text: "Pin To App\nDrawer Widget"; size: 10; Accessible.ignored: true }
    Pressable {
        id: restore
        width: caption.x + caption.width + 4
        height: 25
        radius: 6
        text: "Restore to default"
        onClicked: bar.viewModel.restoreDefaultShortcuts()

        Picture {
            width: 25
            height: 25
            name: restore.hovered ? "refresh_icon_hover" : "refresh_icon"
            rotation: restore.hovered ? 90 : 0
            Behavior on rotation { NumberAnimation { duration: Metrics.animation; easing.type: Easing.InOutQuad } }
        }
        Label {
            id: caption
            x: 33
            anchors.verticalCenter: parent.verticalCenter
            text: "Restore to\nDefault"
            size: 10
            color: restore.hovered ? "#FF3B30" : "white"
        }
    }
}
