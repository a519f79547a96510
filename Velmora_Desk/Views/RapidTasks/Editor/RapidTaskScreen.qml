import QtQuick

FocusScope {
    id: editor

    required property var screen
    readonly property string overlay: screen.editorOverlay

    Keys.onEscapePressed: screen.dismissValidationCard()

    ActionSequencePanel {
        id: sequence
        width: Math.floor((parent.width - Metrics.gap) / 2)
        height: parent.height
        screen: editor.screen
    }
    ActionCataloguePanel {
        id: catalogue
        anchors { left: sequence.right; leftMargin: Metrics.gap; right: parent.right }
        height: parent.height
        screen: editor.screen
    }
    Pressable {
        id: submit
        anchors { horizontalCenter: catalogue.horizontalCenter; bottom: parent.bottom; bottomMargin: 20 }
        width: catalogue.cardWidth
        height: 65
        ringGap: 5
        text: editor.screen.submitLabel
        onClicked: editor.screen.submitRapidTask()

        background: Rectangle {
            radius: submit.radius
            color: submit.hovered ? Colors.accentOrange : "white"
            border { color: "white"; width: 1.5 }
            Behavior on color { ColorAnimation { duration: 100; easing.type: Easing.InOutQuad } }
        }

        Label {
            anchors.centerIn: parent
            text: submit.text
            size: 22
            color: submit.hovered ? "white" : "black"
        }
    }

    AppApplicationDialog { dialog: editor.screen.appDialog }
    Modal {
        shown: editor.overlay === "validation"
        blocks: false
        onDismissed: editor.screen.dismissValidationCard()

        ValidationCard {
            messages: editor.screen.validationMessages
            onClosed: editor.screen.dismissValidationCard()
        }
    }
    Modal {
        shown: editor.overlay === "macroValidation"
        blocks: false
        onDismissed: editor.screen.dismissValidationCard()

        ValidationCard {
            width: 410
            messages: editor.screen.editors.macroMessages
            onClosed: editor.screen.dismissValidationCard()
        }
    }
    Modal {
        shown: editor.overlay === "saved"
        dim: "#66000000"

        SyncDataUi { NumberAnimation on opacity { from: 0; to: 1; duration: 300; easing.type: Easing.InOutQuad } }
    }
}
