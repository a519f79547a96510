import QtQuick
import QtQuick.Templates as T

FocusScope {
    id: entry

    required property var screen
    readonly property bool isEmpty: field.text === ""

    PictureButton {
        x: 20
        y: 20
        width: 80
        height: 80
        visible: entry.screen.hasCurrentUser
        picture: "grey_back_arrow"
        text: "Back"
        onClicked: entry.screen.goBack()
    }

    Pressable {
        id: skip
        anchors { right: parent.right; rightMargin: 36; top: parent.top; topMargin: 45 }
        padding: 8
        implicitWidth: implicitContentWidth + 2 * padding
        implicitHeight: implicitContentHeight + 2 * padding
        visible: !entry.screen.hasCurrentUser
        text: "SKIP"
        onClicked: entry.screen.skip()

        contentItem: Label {
            text: skip.text
            size: 16
            color: skip.hovered || skip.visualFocus ? "white" : "#8E8E93"
            Behavior on color { ColorAnimation { duration: 200 } }
        }
    }

    Row {
        anchors.centerIn: parent
        anchors.verticalCenterOffset: -25
        spacing: 25

        T.TextField {
            id: field
            width: 470
            height: 75
            focus: true
            text: entry.screen.profileName
            color: "white"
            selectionColor: Colors.accentOrange
            selectedTextColor: "white"
            selectByMouse: true
            // The text is centred, but the cursor stands before the words that ask for one.
            horizontalAlignment: entry.isEmpty ? TextInput.AlignLeft : TextInput.AlignHCenter
            verticalAlignment: TextInput.AlignVCenter
            leftPadding: entry.isEmpty ? (width - question.width) / 2 - 4 : 20
            rightPadding: 20
            font { family: Typeface.family; pixelSize: 20 }
            Accessible.name: "Your Name"
            transform: Translate {
                x: entry.isEmpty ? 50 : 0
                Behavior on x { NumberAnimation { duration: 400; easing.type: Easing.InOutQuad } }
            }

            onTextEdited: {
                entry.screen.enterName(text)
                remove(entry.screen.profileName.length, length)
            }
            onAccepted: entry.screen.submitName()

            background: Rectangle {
                radius: 20
                color: "transparent"
                border { color: "white"; width: 1 }
            }

            Label {
                id: question
                anchors.centerIn: parent
                text: "Your Name"
                size: 20
                color: "#8E8E93"
                visible: entry.isEmpty && !field.preeditText
            }
        }

        PictureButton {
            width: 75
            height: 75
            picture: "right_arrow_button"
            text: "Continue"
            enabled: !entry.isEmpty
            opacity: enabled ? 1 : 0
            Behavior on opacity { NumberAnimation { duration: 500; easing.type: Easing.InOutQuad } }
            transform: Translate {
                x: entry.isEmpty ? -50 : 0
                Behavior on x { NumberAnimation { duration: 500; easing.type: Easing.InOutQuad } }
            }
            onClicked: entry.screen.submitName()
        }
    }

    Modal {
        shown: entry.screen.showLoading
        blurs: false
        LoadingScreen {}
    }
    ToastOver { toast: entry.screen.toast }
}
