import QtQuick

SettingsPage {
    id: page

    required property var screen
    readonly property var viewModel: screen.viewModel

    WideCard {
        title: "Colour Filter"
        explanation: "This feature helps users who experience difficulty distinguishing between certain colours, making digital content\nmore accessible and inclusive."
        isOn: page.viewModel.device.colorFilter === 1
        onSwitched: on => page.viewModel.updateSetting("colorFilter", on)

        OptionRow {
            settings: page.viewModel.device
            options: [
                { label: "Grayscale", column: "grayScale" },
                { label: "Deuteranopia", column: "deuteranopia" },
                { label: "Tritanopia", column: "tritanopia" },
                { label: "Protanopia", column: "protanopia" },
            ]
            onSwitched: (column, on) => page.viewModel.updateSetting(column, on)
        }
    }

    WideCard {
        title: "DPI Settings"
        explanation: "Update mouse DPI according to your liking"
        hasSwitch: false

        DpiSlider {
            anchors.horizontalCenter: parent.horizontalCenter
            width: page.width * 0.75 + knob
            labels: page.viewModel.dpiLabels
            stop: page.viewModel.sliderValue
            onDropped: place => page.viewModel.selectDpi(place)
        }
    }

    WideCard {
        title: "Primary Mouse Click"
        explanation: "Set your preferred main click button - Left/Right"
        hasSwitch: false

        OptionRow {
            settings: page.viewModel.mouseClick
            options: [{ label: "Left Click", column: "leftClick" }, { label: "Right Click", column: "rightClick" }]
            onSwitched: (column, on) => page.viewModel.updateSetting(column, on)
        }
        VoiceToTextHint { shown: page.viewModel.mouseClick.rightClick === 1 }
    }

    WideCard {
        title: "Unintentional Touch Blocker"
        explanation: "Disables the screen after 6 seconds of inactivity to prevent accidental taps."
        isOn: page.viewModel.touchBlocker.isEnabled === 1
        onSwitched: on => page.viewModel.updateSetting("touchBlockerEnabled", on)
    }
}
