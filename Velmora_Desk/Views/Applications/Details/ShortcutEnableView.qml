import QtQuick

// Whether the device offers the selected application's shortcuts.
Rectangle {
    id: card

    required property var viewModel

    height: 66
    radius: 20
    gradient: Gradient {
        orientation: Gradient.Horizontal
        GradientStop { position: 0; color: "#38BDF8" }
        GradientStop { position: 0.5; color: "#2DD4BF" }
        GradientStop { position: 1; color: "#0EA5E9" }
    }

    Rectangle { anchors { fill: parent; margins: 2 } radius: card.radius - 2; color: Colors.panelBackground }
    Label { x: 24; anchors.verticalCenter: parent.verticalCenter; text: toggle.text; size: 20; Accessible.ignored: true }
    CustomToggle {
        id: toggle
        anchors { right: parent.right; rightMargin: 22; verticalCenter: parent.verticalCenter }
        height: 25
        circleSize: 20
        text: "Enable Control / Shortcut"
        isOn: card.viewModel.isAppShortcutEnabledForSelectedApp
        onSwitched: on => card.viewModel.setAppShortcutEnabled(on)
    }
}
