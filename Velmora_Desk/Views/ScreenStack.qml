import QtQuick
import Velmora

// Shows the topmost screen of the stack. Covered screens keep their state, not their picture.
ModalHost {
    id: stack

    required property var navigation
    required property var updates
    readonly property alias item: view.item
    readonly property QtObject topmost: navigation.topmost

    onTopmostChanged: {
        bookmark.put()
        view.screen = topmost
        bookmark.leadBack(topmost)
    }

    Bookmark { id: bookmark }
    ScreenView {
        id: view
        anchors.fill: parent
        focus: true
        onLoaded: item.forceActiveFocus()
    }
    // Over every screen: an update goes on when the cable is pulled or the device sleeps, and must be seen until it ends.
    ForceUpdateDialogView { updates: stack.updates }
}
