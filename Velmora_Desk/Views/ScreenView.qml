import QtQuick

// Draws whichever screen is in this place.
Loader {
    property QtObject screen

    onLoaded: item.focus = true
    onScreenChanged: {
        if (screen)
            setSource("qrc:/Velmora/" + screen.qmlName + ".qml", { screen: screen })
        else
            source = ""
    }
}
