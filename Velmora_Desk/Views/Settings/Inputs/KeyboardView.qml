import QtQuick

FocusScope {
    id: view

    required property var screen

    SettingsPanels {
        anchors.fill: parent
        art: Picture {
            anchors.centerIn: parent
            width: 450
            height: view.screen.isMicView ? 450 : 350
            name: view.screen.isMicView ? "mic_animate_module" : "keyboard_layout"
        }

        PanelCard {
            visible: !view.screen.isMicView
            isExpandable: false
            iconName: "keyboardIcon"
            title: "Keyboard"
            toggleLabel: "Keyboard"
            isOn: view.screen.desktopKeyboardOverlay
            onSwitched: on => view.screen.setDesktopKeyboardOverlay(on)
        }
        MicCard { screen: view.screen }
    }

    Modal {
        shown: view.screen.downloadDialog.isPresented
        onDismissed: view.screen.downloadDialog.closeDialog()
        VoiceModelDownloadDialog { dialog: view.screen.downloadDialog }
    }
}
