import QtQuick

// A family of gestures: its master switch, and its options inside.
SectionCard {
    required property var screen
    readonly property var gestures: screen.viewModel
    property var settings // by column
    property string master

    // The person wants the switch of this column the other way.
    signal changed(string column, bool on)

    width: parent.width
    isOn: settings[master] === 1
    onHeightChanged: if (isExpanded) Scrolling.reveal(this)
    onSwitched: on => changed(master, on)
}
