import QtQuick
import Velmora

// Shows a `KeyCaptureModel`. A click on it records a new key combination.
Pressable {
    id: box

    required property var model
    readonly property string keys: model.pressedKeys.join(" + ")
    readonly property bool isRecording: model.isCaptureEnabled

    implicitWidth: 340
    implicitHeight: 50
    radius: 12
    text: "ENTER KEYSTROKES"
    Accessible.description: keys + (ending.visible ? ". " + ending.text : "")
    onClicked: model.startKeyCapture()

    KeyPressView {
        readonly property bool takesEachClick: true // a key that is pressed twice ends the recording

        model: box.model
    }
    HoverHandler { cursorShape: Qt.IBeamCursor }

    background: Rectangle {
        radius: box.radius
        color: "transparent"
        border { color: box.isRecording ? Colors.toggleOnOrange : "white"; width: 1 }
    }
    contentItem: Item {
        Row {
            anchors.centerIn: parent
            spacing: 3

            Label {
                anchors.verticalCenter: parent.verticalCenter
                width: Math.min(implicitWidth, box.width - 70)
                text: box.keys || (box.isRecording ? "" : box.text)
                elide: Text.ElideRight
            }
            Rectangle {
                id: caret
                width: 1.5
                height: 18
                visible: box.isRecording
                onVisibleChanged: opacity = 1

                Timer { interval: 530; repeat: true; running: caret.visible; onTriggered: caret.opacity = 1 - caret.opacity }
            }
        }
        Label {
            id: ending
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 3 }
            visible: box.isRecording && box.keys
            text: "Press the last key again to finish"
            size: 9
            color: Colors.secondaryText
        }
        PictureButton {
            anchors { right: parent.right; rightMargin: 6; verticalCenter: parent.verticalCenter }
            width: 26
            height: 26
            padding: 4
            visible: box.keys
            picture: "clear_icon"
            text: "Clear"
            focusPolicy: Qt.TabFocus // a click on it doesn't end the recording
            onClicked: box.model.clear()
        }
    }
}
