import QtQuick
import QtQuick.Templates as T

// A line of text to type in. It is named after its placeholder.
T.TextField {
    id: field

    property real size: 16
    property real radius: 12
    property color fill: "transparent"
    property color outline: activeFocus ? Colors.toggleOnOrange : "white"
    property real outlineWidth: 1

    implicitWidth: 340
    implicitHeight: 50
    leftPadding: Metrics.padding
    rightPadding: Metrics.padding
    verticalAlignment: TextInput.AlignVCenter
    font { family: Typeface.family; pixelSize: size }
    color: Colors.primaryText
    placeholderTextColor: "#8E8E93"
    selectionColor: Colors.accentOrange
    selectedTextColor: "white"
    selectByMouse: true
    Accessible.name: placeholderText
    onTextChanged: if (!activeFocus) cursorPosition = 0 // of a long text the beginning is seen
    onActiveFocusChanged: {
        if (!activeFocus || ![Qt.TabFocusReason, Qt.BacktabFocusReason].includes(focusReason))
            return
        cursorPosition = length
        Scrolling.reveal(field)
    }

    background: Rectangle {
        radius: field.radius
        color: field.fill
        border { color: field.outline; width: field.outlineWidth }
    }

    Label {
        anchors { fill: parent; leftMargin: field.leftPadding + 2; rightMargin: field.rightPadding }
        horizontalAlignment: field.horizontalAlignment
        verticalAlignment: Text.AlignVCenter
        visible: !field.text && !field.preeditText
        text: field.placeholderText
        size: field.size
        color: field.placeholderTextColor
        elide: Text.ElideRight
        Accessible.ignored: true
    }
}
