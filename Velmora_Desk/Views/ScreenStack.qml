import QtQuick

// Shows the topmost screen of the stack. Covered screens keep their state, not their picture.
Loader {
    required property var navigation

    function show() {
        const screen = navigation.topmost
        if (screen)
            setSource("qrc:/Velmora/" + screen.name + ".qml", { screen: screen })
        else
            source = ""
    }

    Component.onCompleted: show()
    Connections {
        target: navigation
        function onPathChanged() { show() }
    }
}
