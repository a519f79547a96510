import QtQuick
import QtQuick.Templates as T

// Anything to click. It is reached with Tab, worked with Space and Return, and named after `text`, shown or not.
T.Button {
    id: button

    property real radius: 10 // of the ring that shows where the keyboard is
    property alias ringColor: ring.tint
    property alias ringGap: ring.gap
    property bool isChecked: false // if it is `checkable`; a click doesn't change it

    // A screen reader's press. Like the keyboard, it can't drag.
    function press() {
        if (!enabled)
            return
        forceActiveFocus(Qt.TabFocusReason)
        clicked()
    }

    hoverEnabled: true
    checked: isChecked
    onCheckedChanged: if (checked !== isChecked) checked = Qt.binding(() => isChecked)
    Accessible.name: text
    Accessible.readOnly: !enabled // the nearest to "disabled" that Qt 6.4 tells a screen reader
    Accessible.onPressAction: press()
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()

    KeyboardRing { id: ring; control: button; radius: button.radius + gap }
}
