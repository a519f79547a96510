import QtQuick

// A continuous slider: the knob's centre is wanted where the pointer presses. It moves only when `value` does. `text` is
// not shown; it is what a screen reader says.
Pressable {
    id: slider

    property real from: 0
    property real to: 1
    property real value: 0
    property real stepSize: (to - from) / 20 // of an arrow key
    property real knob: 24
    readonly property real travel: width - knob
    readonly property real knobX: to > from ? travel * Math.min(Math.max((value - from) / (to - from), 0), 1) : 0
    readonly property alias isHeld: pointer.pressed

    // At every move.
    signal moved(real wanted)
    // After the last one.
    signal dropped(real wanted)

    function valueAt(x) { return from + (to - from) * Math.min(Math.max((x - knob / 2) / travel, 0), 1) }
    function step(by) {
        const wanted = Math.min(Math.max(value + by, from), to)
        moved(wanted)
        dropped(wanted)
    }

    implicitWidth: 224
    implicitHeight: 40
    ringed: indicator
    ringGap: 5
    enabled: travel > 0 && to > from // else there is nothing to choose
    Accessible.role: Accessible.Slider
    Accessible.onIncreaseAction: step(stepSize)
    Accessible.onDecreaseAction: step(-stepSize)
    Keys.onRightPressed: step(stepSize)
    Keys.onLeftPressed: step(-stepSize)

    background: Item {
        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width
            height: 8
            radius: 4
            color: "transparent"
            border { color: "white"; width: 3 }

            Rectangle { width: slider.knobX + slider.knob / 2; height: parent.height; radius: 4; color: Colors.accentOrange }
        }
    }
    indicator: Rectangle {
        x: slider.knobX
        y: (slider.height - height) / 2
        width: slider.knob
        height: slider.knob
        radius: slider.knob / 2
        color: "white"
    }

    MouseArea {
        id: pointer
        anchors.fill: parent
        preventStealing: true
        onPressed: mouse => slider.moved(slider.valueAt(mouse.x))
        onPositionChanged: mouse => slider.moved(slider.valueAt(mouse.x))
        onReleased: mouse => slider.dropped(slider.valueAt(mouse.x))
    }
}
