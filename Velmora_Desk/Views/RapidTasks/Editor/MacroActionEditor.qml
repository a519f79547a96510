import QtQuick
import Velmora

// A tile that opens to the name and the keys of a new macro.
Item {
    id: body

    property var editors

    height: 220

    Pressable {
        id: tile
        x: 22
        y: 26
        width: 162
        height: 162
        radius: 16
        visible: !body.editors.isExpandedMacro
        text: "New macro"
        onClicked: {
            body.editors.isExpandedMacro = true
            name.forceActiveFocus()
        }

        background: Rectangle { radius: tile.radius; color: "transparent"; border.color: "white" }

        Picture { anchors.centerIn: parent; width: 35; height: 35; name: "plus" }
    }

    Column {
        id: form
        anchors.horizontalCenter: parent.horizontalCenter
        y: 6
        width: Metrics.pick(430, 450)
        spacing: 15
        visible: body.editors.isExpandedMacro
        opacity: visible ? 1 : 0
        Behavior on opacity { NumberAnimation { duration: Metrics.animation } }

        TextBox {
            id: name
            width: parent.width
            height: 40
            leftPadding: 24
            radius: 18
            size: 12
            placeholderText: "ENTER NAME"
            placeholderTextColor: Colors.placeholderText
            text: body.editors.macroText
            onTextEdited: body.editors.macroText = text
        }
        KeystrokeBox {
            width: parent.width
            height: 75
            radius: 16
            keys: body.editors.keysText
            isRecording: body.editors.model.isCaptureEnabled
            onClicked: body.editors.startKeyCapture()
            onCleared: body.editors.startKeyCapture()

            KeyPressView { model: body.editors.model }
        }
        Row {
            spacing: 16

            KeyCap { text: "Discard macro"; fill: "white"; picture: "close_macro"; onClicked: body.editors.closeMacroEditor() }
            KeyCap { text: "Add macro"; fill: Colors.accentOrange; picture: "enter_macro"; onClicked: body.editors.addMacroAction() }
        }
    }

    component KeyCap: Pressable {
        id: cap

        property color fill
        property alias picture: icon.name

        width: (form.width - 16) / 2
        height: 40
        radius: 18
        focusPolicy: Qt.TabFocus // a macro that is refused goes on recording
        ringColor: Colors.syncBlue

        background: Rectangle { radius: cap.radius; color: cap.fill }

        Picture { id: icon; anchors.centerIn: parent; width: 18; height: 13 }
    }
}
