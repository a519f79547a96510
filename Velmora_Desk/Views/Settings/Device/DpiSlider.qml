import QtQuick

// A slider with a stop for each of its labels. Let go of between two stops, it moves to the nearer one.
CustomSlider {
    id: slider

    property var labels
    property int stop
    property real heldAt

    height: 90
    text: "DPI"
    Accessible.description: labels[stop]
    knob: 30
    to: labels.length - 1
    stepSize: 1
    shownPlace: isHeld ? heldAt : stop
    onWanted: place => heldAt = place

    background: Item {
        Rectangle { x: slider.knob / 2; y: 52; width: slider.travel; height: 5; color: "white" }
        Repeater {
            model: slider.labels

            Rectangle {
                x: slider.knob / 2 + slider.travel * index / slider.to - width / 2
                y: 44.5
                width: 5
                height: 20
                radius: 2.5
                color: "white"

                Label { anchors.horizontalCenter: parent.horizontalCenter; y: 30; text: modelData; size: 10 }
            }
        }
    }
    handle: Picture { x: slider.knobX; y: 2; width: slider.knob; height: 40; name: "slider_icon" }
}
