import QtQuick

// The content of the frame's `Modal` for it.
FocusScope {
    id: card

    required property var dialog

    width: 680
    height: column.height
    Accessible.role: Accessible.Dialog
    Accessible.name: "Feedback"
    NumberAnimation on opacity { from: 0; to: 1; duration: 200; easing.type: Easing.InOutQuad }
    NumberAnimation on scale { from: 0.95; to: 1; duration: 200; easing.type: Easing.InOutQuad }

    Connections {
        target: card.dialog
        function onFaultFound(field) { ({ name: name, email: email, comment: comment })[field].forceActiveFocus() }
    }

    Rectangle {
        anchors.fill: parent
        radius: 26
        border { color: "#414141"; width: 1.5 }
        gradient: Gradient {
            GradientStop { position: 0; color: "#1B1B1B" }
            GradientStop { position: 1; color: "#0E0E0E" }
        }
    }

    Column {
        id: column
        width: parent.width
        bottomPadding: 30
        enabled: !card.dialog.isSending

        FeedbackHeader { width: parent.width; onClosed: card.dialog.cancel() }

        Column {
            x: 40
            width: parent.width - 2 * x
            topPadding: 28
            bottomPadding: 26
            spacing: 22
            enabled: card.dialog.canSend

            FeedbackField {
                title: "Name"
                icon: "feedback_person"
                isFocused: name.activeFocus
                FeedbackLine {
                    id: name
                    focus: true
                    placeholderText: "Enter your name"
                    text: card.dialog.name
                    onTextEdited: card.dialog.name = text
                    onAccepted: email.forceActiveFocus()
                }
            }
            FeedbackField {
                title: "Email"
                icon: "feedback_envelope"
                isFocused: email.activeFocus
                FeedbackLine {
                    id: email
                    placeholderText: "Enter your email"
                    text: card.dialog.email
                    onTextEdited: card.dialog.email = text
                    onAccepted: comment.forceActiveFocus()
                }
            }
            FeedbackField {
                title: "Comment"
                icon: "feedback_bubble"
                boxHeight: 100
                isFocused: comment.activeFocus
                FeedbackText {
                    id: comment
                    placeholderText: "Share your thoughts, suggestions or issues..."
                    text: card.dialog.comment
                    onTextChanged: card.dialog.comment = text
                }
            }
            Label {
                topPadding: -12
                leftPadding: 2
                visible: text
                opacity: visible ? 1 : 0
                text: card.dialog.statusMessage
                size: 13
                color: card.dialog.statusIsError ? "#FF5959" : "#4DD963"
                Accessible.role: Accessible.AlertMessage
                Behavior on opacity { NumberAnimation { duration: 200; easing.type: Easing.InOutQuad } }
            }
        }

        FeedbackFooter {
            x: 34
            width: parent.width - 2 * x
            canSend: card.dialog.canSend
            isSending: card.dialog.isSending && !card.dialog.statusMessage
            onCancelled: card.dialog.cancel()
            onSubmitted: card.dialog.submit()
        }
    }
}
