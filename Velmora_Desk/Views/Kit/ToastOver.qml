import QtQuick

// The message of a `Toast`, over a darkened screen.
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
        text: cover.toast.toastMessage
        anchors.horizontalCenter: parent.horizontalCenter
        y: cover.shown ? cover.height / 4 : -height
        Behavior on y { NumberAnimation { duration: 300; easing.type: Easing.InOutQuad } }
    }
}
