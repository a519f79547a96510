import QtQuick

// A short message in a white pill, as wide as its text. Made narrower, it leaves out the middle of that.
Rectangle {
    property alias text: label.text

    implicitWidth: label.implicitWidth + 32
    implicitHeight: 45
    radius: height / 2
    color: "white"
    border { color: "black"; width: 1 }

    Accessible.role: Accessible.AlertMessage
    Accessible.name: label.text

    Label {
        id: label
        anchors.centerIn: parent
        width: Math.min(implicitWidth, parent.width - 32)
        color: "black"
        elide: Text.ElideMiddle
    }
}
