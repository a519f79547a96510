import QtQuick

// A family of gestures: its master switch, and its options inside.
SectionCard {
    required property var view
    readonly property var gestures: view.screen.viewModel
    property var settings // by column
    property string master

    // The person wants the switch of this column the other way.
    signal changed(string column, bool on)

    width: parent.width
    isOn: settings[master] === 1
    onHeightChanged: if (isExpanded) view.reveal(this)
    onSwitched: on => changed(master, on)
}
