import QtQuick

// A web page over the whole window.
FocusScope {
    id: dialog

    property url address
    signal closed

    Rectangle {
        anchors.fill: parent
        color: "#99000000"
        MouseArea { anchors.fill: parent; onClicked: dialog.closed() }
    }

    Rectangle {
        width: parent.width * 0.8
        height: parent.height * 0.8
        x: (parent.width - width) / 2
        y: parent.height / 2.1 - height / 2
        radius: 15
        color: Colors.panelBackground
        MouseArea { anchors.fill: parent } // a click beside the page doesn't close it

        CloseButton {
            id: close
            anchors { right: parent.right; top: parent.top; margins: 8 }
            focus: true
            onClicked: dialog.closed()
        }

        // Only now does the browser engine become part of the program.
        Loader {
            anchors { fill: parent; margins: 10; topMargin: close.height + 16 }
            Component.onCompleted: setSource("qrc:/Velmora/WebPage.qml", { url: dialog.address })
        }
    }
    Keys.onEscapePressed: closed()
}
