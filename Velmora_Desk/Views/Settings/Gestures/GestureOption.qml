import QtQuick

// One option of a `GestureCard`.
ToggleCard {
    required property GestureCard family
    property string column

    width: parent.width
    isOn: family.settings[column] === 1
    onSwitched: on => family.changed(column, on)
}
