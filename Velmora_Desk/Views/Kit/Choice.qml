import QtQuick
import QtQuick.Templates as T

// A `Pressable` that is one of several to choose from. To a screen reader it is the item of a list.
T.ItemDelegate {
    id: item

    property real radius: 10
    property bool isSelected: false

    // A screen reader's press. Like the keyboard, it can't drag.
    function press() {
        if (!enabled)
            return
        forceActiveFocus(Qt.TabFocusReason)
        clicked()
    }

    hoverEnabled: true
    focusPolicy: Qt.StrongFocus
    Accessible.name: text
    Accessible.readOnly: !enabled
    Accessible.selectable: true
    Accessible.selected: isSelected
    Accessible.onPressAction: press()
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()

    KeyboardRing { control: item; radius: item.radius }
}
