import QtQuick

// Shows the topmost screen of the stack. Covered screens keep their state, not their picture; nor is there one while the
// window is hidden.
Loader {
    required property var navigation
    readonly property bool isSeen: Window.visibility !== Window.Hidden

    focus: true

    function show() {
        const screen = isSeen ? navigation.topmost : null
        if (screen)
            setSource("qrc:/Velmora/" + screen.qmlName + ".qml", { screen: screen })
        else
            source = ""
    }

    Component.onCompleted: show()
    onIsSeenChanged: show()
    onLoaded: item.forceActiveFocus()
    Connections {
        target: navigation
        function onPathChanged() { show() }
    }
}
