import QtQuick

GestureCard {
    id: card

    iconName: "hyper_key"
    title: "Hyper Keys"
    toggleLabel: "User Preferred keys"
    settings: gestures.hyperKey
    master: "smartContext"
    onChanged: (column, on) => gestures.updateHyperKeyOption(column, on)

    CardHint { text: "Enable to use your selected shortcut on Hyper Keys." }
    HyperKeyGroup {
        family: card
        title: "Navigation & Editing"
        isExpanded: card.screen.navigation_Editing
        onFlipped: card.screen.navigation_Editing = !isExpanded
        hiddenAction: "forwardorbackward"
        actions: [
            { column: "switchApp", title: "Tab Switcher", subtitle: "Hold Right Hyper and press Left Hyper to switch tab" },
            { column: "undoRedo", title: "Undo / Redo", subtitle: "Revert or repeat last action" },
            { column: "copyPaste", title: "Copy / Paste", subtitle: "Duplicate and insert content quickly" },
            { column: "zoomInOut", title: "Zoom Out / Zoom In", subtitle: "Resize content in browsers or editors" },
            { column: "saveAs", title: "Save / Save as", subtitle: "Save Files" },
            { column: "screenshotPaste", title: "Screenshot / Paste", subtitle: "Capture full screen and instantly paste it" },
            { column: "snipToolPaste", title: "Snip Tool / Paste", subtitle: "Capture a selected area and Paste" },
        ]
    }
    Item { width: 1; height: 10 }
    HyperKeyGroup {
        family: card
        title: "Media Controls"
        isExpanded: card.screen.media_Controls
        onFlipped: card.screen.media_Controls = !isExpanded
        hiddenAction: "previousNextTrack"
        actions: [
            { column: "volumeDownUp", title: "Volume Up / Volume Down", subtitle: "Adjust system volume level" },
            { column: "mutePlayPause", title: "Mute / Unmute", subtitle: "Toggle mute and control playback" },
        ]
    }
}
