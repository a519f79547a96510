import QtQuick

// The name and the keys of a new macro.
Column {
    id: form

    required property var macros

    spacing: 10
    bottomPadding: Metrics.spacing
    Component.onCompleted: name.forceActiveFocus()

    // When this ends, the form has its final place, which may lie below what is visible.
    NumberAnimation on opacity { from: 0; to: 1; duration: 250; easing.type: Easing.InOutQuad; onFinished: Scrolling.reveal(form) }

    Rectangle { anchors.horizontalCenter: parent.horizontalCenter; width: 360; height: Metrics.line; color: "#4DFFFFFF" }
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
        onAccepted: form.macros.saveMacro()
    }
    KeystrokeBox { anchors.horizontalCenter: parent.horizontalCenter; model: form.macros.keys }
    Label { anchors.horizontalCenter: parent.horizontalCenter; text: "Click the box above and choose upto 5 key combos"; size: 11; color: "#8E8E93" }
    MacroButtons {
        anchors.horizontalCenter: parent.horizontalCenter
        topPadding: 4
        spacing: 20
        acceptText: "Save macro"
        onDiscarded: form.macros.resetCreation()
        onAccepted: form.macros.saveMacro()
    }
}
