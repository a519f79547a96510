import QtQuick

Row {
    id: footer

    property bool canSend
    property bool isSending // without an answer yet
    signal cancelled
    signal submitted

    spacing: 22

    component Answer: Pressable {
        width: (footer.width - footer.spacing) / 2
        height: 50
        radius: 14
    }

    Answer {
        text: "Cancel"
        background: Rectangle { radius: 14; color: "#141414"; border { color: "#2E2E2E"; width: 1 } }
        onClicked: footer.cancelled()

        Label { anchors.centerIn: parent; text: parent.text; size: 16; color: "#D1D1D1" }
    }
    Answer {
        id: send
        text: footer.isSending ? "Sending..." : "Send Feedback"
        enabled: footer.canSend
        opacity: enabled ? 1 : 0.75
        background: Rectangle {
            radius: 14
            border { color: "#FF8C44"; width: 1 }
            gradient: Gradient {
                orientation: Gradient.Horizontal
                GradientStop { position: 0; color: "#FF7A1F" }
                GradientStop { position: 0.5; color: Colors.toggleOnOrange }
                GradientStop { position: 1; color: "#E0450A" }
            }
        }
        onClicked: footer.submitted()

        Row {
            anchors.centerIn: parent
            spacing: 12

            RotatingWhiteLoader { width: 20; height: 20; visible: footer.isSending }
            Picture { width: 20; height: 20; visible: !footer.isSending; name: "feedback_send" }
            Label { anchors.verticalCenter: parent.verticalCenter; text: send.text; size: 16 }
        }
    }
}
