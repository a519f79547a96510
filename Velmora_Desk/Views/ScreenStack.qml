import QtQuick

// Shows the topmost screen of the stack. Covered screens keep their state, not their picture.
Loader {
    required property var navigation

    focus: true

    function show() {
        const screen = navigation.topmost
        if (screen)
            setSource("qrc:/Velmora/" + screen.qmlName + ".qml", { screen: screen })
        else
            source = ""
    }

    Component.onCompleted: show()
    onLoaded: item.forceActiveFocus()
    Connections {
        target: navigation
        function onPathChanged() { show() }
    }
}
