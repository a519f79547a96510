import QtQuick
import QtQuick.Templates as T

// Anything to click. It is reached with Tab, worked with Space and Return, and named after `text`, shown or not.
T.Button {
    id: button

    property real radius: 10 // of the ring that shows where the keyboard is
    property color ringColor: "white"

    hoverEnabled: true
    Accessible.name: text
    Accessible.readOnly: !enabled // the nearest to "disabled" that Qt 6.4 tells a screen reader
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()
    onVisualFocusChanged: if (visualFocus) Scrolling.reveal(button)

    Rectangle {
        anchors.fill: parent
        z: 1
        visible: button.visualFocus
        radius: button.radius
        color: "transparent"
        border { color: button.ringColor; width: 2 }
    }
}
