import QtQuick

GestureCard {
    id: card

    iconName: "corner_swipe"
    title: "Corner Swipes"
    toggleLabel: "Corner Swipe Gesture"
    settings: gestures.cornerSwipe
    master: "cornerSwipeGesturesAccess"
    onChanged: (column, on) => gestures.updateCornerSwipeOption(column, on)

    CardHint { text: "Swipe from the corners to perform an action" }
    OptionWell {
        maxHeight: 360

        GestureHeading { text: "Top Left Corner Swipe" }
        GestureOption { family: card; column: "openMediaControl"; title: "Open Media Controls"; subtitle: "Control media" }
        GestureOption { family: card; column: "copyPaste"; title: "Copy or Paste"; subtitle: "Copy or paste content" }
        GestureHeading { text: "Top Right Corner Swipe" }
        GestureOption { family: card; column: "applicationDrawer"; title: "Application Drawer"; subtitle: "Switch or launch application" }
        GestureHeading { text: "Bottom Left Corner\nSwipe" }
        GestureOption { family: card; column: "takeSnapshot"; title: "Take Snapshot"; subtitle: "Snap and Save" }
        GestureOption { family: card; column: "snipShot"; title: "Snip Shot"; subtitle: "Snap and Select" }
    }
}
