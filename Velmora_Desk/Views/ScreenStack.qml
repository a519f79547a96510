import QtQuick

// Shows the topmost screen of the stack. Covered screens keep their state, not their picture.
ModalHost {
    id: stack

    required property var navigation
    readonly property alias item: view.item

    ScreenView {
        id: view
        anchors.fill: parent
        screen: stack.navigation.topmost
        focus: true
        onLoaded: item.forceActiveFocus()
    }
}
