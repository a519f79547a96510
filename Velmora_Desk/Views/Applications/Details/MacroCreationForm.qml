import QtQuick
import Velmora

// The name and the keys of a new macro.
Column {
    id: form

    required property var macros

    spacing: 10
    bottomPadding: Metrics.spacing
    Component.onCompleted: name.forceActiveFocus()

    // By its end the form has its place, which may lie below what is seen.
    NumberAnimation on opacity { from: 0; to: 1; duration: 250; easing.type: Easing.InOutQuad; onFinished: Scrolling.reveal(form) }

    Rectangle { anchors.horizontalCenter: parent.horizontalCenter; width: 360; height: 1; color: "#4DFFFFFF" }
    TextBox {
        id: name
        anchors.horizontalCenter: parent.horizontalCenter
        height: 44
        size: 14
        outline: activeFocus ? Colors.toggleOnOrange : "#80FFFFFF"
        placeholderText: "NAME IT"
        placeholderTextColor: Colors.placeholderText
        text: form.macros.macroName
        onTextEdited: form.macros.macroName = text
    }
    KeystrokeBox {
        anchors.horizontalCenter: parent.horizontalCenter
        keys: form.macros.keyModel.pressedKeys.join(" + ")
        isRecording: form.macros.keyModel.isCaptureEnabled
        onClicked: form.macros.startKeyCapture()
        onCleared: form.macros.keyModel.clear()

        KeyPressView { model: form.macros.keyModel }
    }
    Label { anchors.horizontalCenter: parent.horizontalCenter; text: "Click the box above and choose upto 5 key combos"; size: 11; color: "#8E8E93" }
    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        topPadding: 4
        spacing: 20

        Capsule { text: "Discard macro"; fill: "white"; picture: "close_macro"; onClicked: form.macros.resetCreation() }
        Capsule { text: "Save macro"; fill: Colors.accentOrange; picture: "enter_macro"; onClicked: form.macros.saveMacro() }
    }

    component Capsule: Pressable {
        id: capsule

        property color fill
        property alias picture: icon.name

        width: 160
        height: 36
        radius: height / 2
        ringColor: Colors.syncBlue

        background: Rectangle { radius: capsule.radius; color: capsule.fill }

        Picture { id: icon; anchors.centerIn: parent; width: 18; height: 13 }
    }
}
