import QtQuick

// A pause between two steps.
ActionEditorCard {
    id: card

    property var editors

    height: 128
    title: "Delay"
    addText: "Add delay"
    addMargin: 25
    onAdded: editors.addDelayAction()

    Rectangle {
        id: display
        x: 6
        width: Metrics.pick(345, 365)
        height: 45
        radius: 10
        color: "transparent"
        border.color: "white"

        Label { anchors.centerIn: parent; text: card.editors.delayName }
    }
    Column {
        anchors { left: display.right; leftMargin: 12; verticalCenter: display.verticalCenter }
        spacing: 5

        Chevron { text: "Increase delay"; onClicked: if (card.editors.increaseDelay()) flash.restart() }
        Chevron { text: "Decrease delay"; rotation: 180; onClicked: if (card.editors.decreaseDelay()) flash.restart() }
    }

    component Chevron: Pressable {
        id: chevron

        readonly property bool takesEachClick: true
        readonly property Timer flash: Timer { interval: 50 }

        width: 38
        height: 18
        ringColor: Colors.accentOrange

        background: Rectangle {
            radius: chevron.radius
            color: chevron.flash.running ? Colors.accentOrange : chevron.hovered ? "white" : "transparent"
            border { color: "white"; width: 1.5 }
        }

        Picture {
            anchors.centerIn: parent
            width: 10
            height: 10
            name: chevron.hovered && !chevron.flash.running ? "chevron_up_black" : "chevron_up"
        }
    }
}
