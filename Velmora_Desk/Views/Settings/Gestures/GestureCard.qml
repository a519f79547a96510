import QtQuick

// A family of gestures: its master switch, and its options inside.
SectionCard {
    required property var screen
    readonly property var gestures: screen.viewModel
    property var settings // by column
    property string master

    // The person has clicked the switch of this column.
    signal changed(string column, bool on)

    width: parent.width
    isOn: settings[master] === 1
    onHeightChanged: if (isExpanded) Scrolling.reveal(this)
    onSwitched: on => changed(master, on)
}
