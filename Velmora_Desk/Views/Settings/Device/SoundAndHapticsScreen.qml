import QtQuick

SettingsPage {
    id: page

    required property var screen
    readonly property var viewModel: screen.viewModel

    WideCard {
        title: "Haptics"
        explanation: "Enable haptics for any of the actions below"
        isOn: page.viewModel.device.hapticEnable === 1
        onSwitched: on => page.viewModel.updateSetting("hapticEnable", on)

        OptionRow {
            settings: page.viewModel.device
            options: [
                { label: "Keyboard Typing", column: "keyboardTyping" },
                { label: "Gyroscope Trigger", column: "gyroscopeTrigger" },
            ]
            onSwitched: (column, on) => page.viewModel.updateSetting(column, on)
        }
    }
}
