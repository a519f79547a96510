import QtQuick

// Shows the topmost screen of the stack. Covered screens keep their state, not their picture; nor is there one while the
// window is hidden.
ScreenView {
    required property var navigation

    screen: Window.visibility !== Window.Hidden ? navigation.topmost : null
    focus: true
    onLoaded: item.forceActiveFocus()
}
