import QtQuick

// A tile that opens to the name and the keys of a new macro.
Item {
    id: body

    property var editors
    readonly property bool isOpen: editors.isExpandedMacro

    height: 220
    onIsOpenChanged: (isOpen ? name : tile).forceActiveFocus()

    Pressable {
        id: tile
        x: 22
        y: 26
        width: 162
        height: 162
        radius: 16
        visible: !body.isOpen
        text: "New macro"
        onClicked: body.editors.isExpandedMacro = true

        background: Rectangle { radius: tile.radius; color: "transparent"; border.color: "white" }

        Picture { anchors.centerIn: parent; width: 35; height: 35; name: "plus" }
    }

    Column {
        id: form
        anchors.horizontalCenter: parent.horizontalCenter
        y: 6
        width: Metrics.pick(430, 450)
        spacing: 15
        visible: body.isOpen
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
        KeystrokeBox { width: parent.width; height: 75; radius: 16; model: body.editors.keys }
        MacroButtons {
            spacing: 16
            buttonWidth: (form.width - spacing) / 2
            buttonHeight: 40
            acceptText: "Add macro"
            onDiscarded: body.editors.closeMacroEditor()
            onAccepted: body.editors.addMacroAction()
        }
    }
}
