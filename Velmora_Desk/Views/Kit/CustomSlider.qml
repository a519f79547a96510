import QtQuick
import QtQuick.Templates as T

// A continuous slider. Pressing it asks for the knob to come to the pointer, by `wanted`; the knob follows `shownPlace`.
T.Slider {
    id: slider

    property string text // not shown; it is what a screen reader says
    property real shownPlace
    property real knob: 24
    readonly property real travel: width - knob
    readonly property real knobX: to > from ? travel * Math.min(Math.max((value - from) / (to - from), 0), 1) : 0
    readonly property alias isHeld: pointer.pressed
    readonly property var places: ({ // the value that each key leads to
        [Qt.Key_Left]: value - stepSize, [Qt.Key_Down]: value - stepSize, [Qt.Key_PageDown]: value - pageSize, [Qt.Key_Home]: from,
        [Qt.Key_Right]: value + stepSize, [Qt.Key_Up]: value + stepSize, [Qt.Key_PageUp]: value + pageSize, [Qt.Key_End]: to,
    })
    readonly property real minimumValue: from // for a screen reader
    readonly property real maximumValue: to
    readonly property real pageSize: Math.max(stepSize, (to - from) / 5)

    // At every move of the pointer.
    signal wanted(real place)
    // When the pointer lets go.
    signal dropped(real place)

    function valueAt(x) { return from + (to - from) * Math.min(Math.max((x - knob / 2) / travel, 0), 1) }
    function within(place) { return Math.min(Math.max(place, from), to) }
    function moveTo(place) {
        if (!enabled)
            return
        wanted(within(place))
        dropped(within(place))
    }

    implicitWidth: 224
    implicitHeight: 40
    stepSize: (to - from) / 20
    enabled: travel > 0 && to > from // else there is nothing to choose
    value: shownPlace
    // A screen reader sets it.
    onValueChanged: {
        const asked = value
        if (asked === shownPlace || asked === within(shownPlace))
            return
        value = Qt.binding(() => shownPlace)
        moveTo(asked)
    }
    Accessible.name: text
    Accessible.onIncreaseAction: moveTo(value + stepSize)
    Accessible.onDecreaseAction: moveTo(value - stepSize)
    Keys.onPressed: event => {
        event.accepted = event.key in places
        if (event.accepted)
            moveTo(places[event.key])
    }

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
    handle: Rectangle {
        x: slider.knobX
        y: (slider.height - height) / 2
        width: slider.knob
        height: slider.knob
        radius: slider.knob / 2
        color: "white"
    }
    KeyboardRing { control: slider; ringed: slider.handle; gap: 5; radius: 10 + gap }

    MouseArea {
        id: pointer

        readonly property bool takesEachClick: true

        anchors.fill: parent
        preventStealing: true
        onPressed: mouse => slider.wanted(slider.valueAt(mouse.x))
        onPositionChanged: mouse => slider.wanted(slider.valueAt(mouse.x))
        onReleased: mouse => slider.dropped(slider.valueAt(mouse.x))
    }
}
