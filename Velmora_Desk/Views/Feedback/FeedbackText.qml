import QtQuick
import QtQuick.Templates as T

// Many lines to type in a `FeedbackField`. Tab leads on, as everywhere.
FocusScope {
    property alias text: area.text
    property alias placeholderText: area.placeholderText

    anchors { fill: parent; topMargin: 16; bottomMargin: 8 }

    Flickable {
        anchors.fill: parent
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        T.ScrollBar.vertical: ColoredScrollBar {}

        T.TextArea.flickable: T.TextArea {
            id: area
            implicitHeight: contentHeight
            rightPadding: 10
            focus: true
            font { family: Typeface.family; pixelSize: 14 }
            color: Colors.primaryText
            selectionColor: Colors.accentOrange
            selectByMouse: true
            wrapMode: TextEdit.Wrap
            textFormat: TextEdit.PlainText
            Accessible.name: placeholderText
            Keys.onTabPressed: nextItemInFocusChain(true).forceActiveFocus(Qt.TabFocusReason)
            Keys.onBacktabPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
        }
    }
    Label {
        x: 2
        visible: !area.text && !area.preeditText
        text: area.placeholderText
        size: 14.5
        color: "#8A8A8A"
        Accessible.ignored: true
    }
}
