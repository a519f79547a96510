import QtQuick
import QtQuick.Templates as T

// A text for the task to type, of any number of lines.
ActionEditorCard {
    id: card

    property var editors

    height: 188
    title: "Text"
    addText: "Add text"
    onAdded: editors.addTextAction()

    Picture {
        anchors.fill: parent
        name: "textfield"
        fillMode: Image.Stretch

        MouseArea { anchors.fill: parent; cursorShape: Qt.IBeamCursor; onClicked: field.forceActiveFocus() }
    }
    Flickable {
        anchors { fill: parent; margins: 14; rightMargin: 54 }
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        T.TextArea.flickable: T.TextArea {
            id: field
            implicitHeight: contentHeight
            font { family: Typeface.family; pixelSize: 14 }
            color: Colors.primaryText
            selectionColor: Colors.accentOrange
            selectedTextColor: "white"
            selectByMouse: true
            wrapMode: TextEdit.Wrap
            textFormat: TextEdit.PlainText
            text: card.editors.textInput
            Accessible.name: card.title
            Keys.onTabPressed: nextItemInFocusChain(true).forceActiveFocus(Qt.TabFocusReason)
            Keys.onBacktabPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
            onActiveFocusChanged: if (activeFocus) Scrolling.reveal(card)
            onTextChanged: card.editors.textInput = text
        }
    }
}
