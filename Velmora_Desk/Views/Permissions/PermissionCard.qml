import QtQuick

// A permission that is missing.
Rectangle {
    id: card

    property string name
    property string description
    property string action: "Open " + name + " Settings" // empty where nothing can be done here
    property string alternative // what can be done instead; empty for nothing
    signal clicked
    signal alternativeClicked

    implicitWidth: 460
    implicitHeight: content.implicitHeight + 2 * content.y
    radius: 20
    color: Colors.permissionCard
    border { color: "black"; width: 1.8 }

    Column {
        id: content
        x: 23
        y: 28
        width: parent.width - 2 * x

        Picture { width: 34; height: 34; name: "info_icon" }
        Label { text: card.name + " Permission"; size: 23; color: Colors.darkText; topPadding: 8 }
        Label {
            width: parent.width
            text: card.description
            color: Colors.darkText
            lineHeight: 1.2
            topPadding: 6
            wrapMode: Text.Wrap
        }

        Item { visible: card.action !== ""; width: 1; height: 22 }
        CardButton {
            visible: card.action !== ""
            width: parent.width
            focus: true
            text: card.action
            onClicked: card.clicked()
        }
        Item { visible: card.alternative !== ""; width: 1; height: 10 }
        CardButton {
            visible: card.alternative !== ""
            width: parent.width
            implicitHeight: 52
            size: 13
            text: card.alternative
            onClicked: card.alternativeClicked()
        }
    }
}
