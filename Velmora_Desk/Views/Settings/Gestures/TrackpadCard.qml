import QtQuick

GestureCard {
    id: card

    iconName: "touchpad"
    title: "Track Pad Gestures"
    toggleLabel: "Easy Trackpad Access"
    settings: gestures.trackpad
    master: "easyTrackPadAccess"
    onChanged: (column, on) => gestures.updateTrackpadOption(column, on)

    CardHint { text: "Two-finger tap or swipe down from top to open Trackpad" }
    OptionWell {
        GestureHeading { text: "2 Finger gestures" }
        GestureOption { family: card; column: "twoFingerLastApplication"; title: "2 Finger double tap"; subtitle: "Switch to last used application" }
        GestureOption { family: card; column: "twoFingerCloseApplication"; title: "2 Finger triple tap"; subtitle: "Close Application" }
    }
}
