import QtQuick

// The message of a `Toast`, over a darkened screen and whatever dialog is open on that.
Rectangle {
    id: cover

    required property var toast
    readonly property bool shown: toast.showToast

    anchors.fill: parent
    z: 5
    color: "#66000000"
    opacity: shown ? 1 : 0
    visible: opacity > 0
    Behavior on opacity { NumberAnimation { duration: 300; easing.type: Easing.InOutQuad } }

    ToastMessage {
        readonly property point corner: cover.visible ? cover.mapToItem(parent, 0, 0) : Qt.point(0, 0)

        parent: Modals.overlay ?? cover
        x: Math.round(corner.x + (cover.width - width) / 2)
        width: Math.min(implicitWidth, cover.width - 2 * Metrics.gap)
        y: corner.y + (cover.shown ? cover.height / 4 : -height)
        z: 1
        opacity: cover.opacity
        visible: cover.visible
        text: cover.toast.toastMessage
        Behavior on y { NumberAnimation { duration: 300; easing.type: Easing.InOutQuad } }
    }
}
