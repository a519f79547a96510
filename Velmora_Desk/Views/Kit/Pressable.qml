import QtQuick
import QtQuick.Templates as T

// Anything to click. It is reached with Tab, worked with Space and Return, and named after `text`, shown or not.
T.Button {
    id: button

    property real radius: 10 // of the ring that shows where the keyboard is
    property color ringColor: "white"
    property real ringGap: 0 // on what is white itself, the ring is seen only at a distance
    property Item ringed: button // or one of its parts
    property bool isChecked: false // to a screen reader

    hoverEnabled: true
    Accessible.name: text
    Accessible.readOnly: !enabled // the nearest to "disabled" that Qt 6.4 tells a screen reader
    Accessible.checked: isChecked
    // Qt writes the button's own `checked` over it when the button is made, and when a screen reader starts.
    Accessible.onCheckedChanged: if (Accessible.checked !== isChecked) Accessible.checked = Qt.binding(() => isChecked)
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()
    onVisualFocusChanged: if (visualFocus) Scrolling.reveal(ring)

    Rectangle {
        id: ring
        anchors { fill: button.ringed; margins: -button.ringGap }
        z: 1
        visible: button.visualFocus
        radius: button.radius + button.ringGap
        color: "transparent"
        border { color: button.ringColor; width: 2 }
    }
}
