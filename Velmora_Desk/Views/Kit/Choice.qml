import QtQuick
import QtQuick.Templates as T

// A `Pressable` that is one of several to choose from. To a screen reader it is the item of a list.
T.ItemDelegate {
    id: item

    property real radius: 10
    property bool isSelected: false

    hoverEnabled: true
    focusPolicy: Qt.StrongFocus
    Accessible.name: text
    Accessible.readOnly: !enabled
    Accessible.selectable: true
    Accessible.selected: isSelected
    Accessible.onPressAction: clicked()
    Keys.onReturnPressed: clicked()
    Keys.onEnterPressed: clicked()

    KeyboardRing { control: item; radius: item.radius }
}
