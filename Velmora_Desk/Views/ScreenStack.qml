import QtQuick

// Shows the topmost screen of the stack. Covered screens keep their state, not their picture.
ScreenView {
    required property var navigation

    screen: navigation.topmost
    focus: true
    onLoaded: item.forceActiveFocus()
}
