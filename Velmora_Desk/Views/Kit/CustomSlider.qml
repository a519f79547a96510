import QtQuick
import QtQuick.Templates as T

// A continuous slider: the knob's centre goes to where the pointer presses.
T.Slider {
    id: slider

    readonly property real knob: 24

    implicitWidth: 224
    implicitHeight: 40
    live: true
    enabled: width > knob && from !== to // else there is nothing to choose
    Accessible.readOnly: !enabled

    background: Rectangle {
        y: (slider.height - height) / 2
        width: slider.width
        height: 8
        radius: 4
        color: "transparent"
        border { color: "white"; width: 3 }

        Rectangle {
            width: slider.visualPosition * (slider.width - slider.knob) + slider.knob / 2
            height: parent.height
            radius: 4
            color: Colors.accentOrange
        }
    }

    handle: Rectangle {
        x: slider.visualPosition * (slider.width - width)
        y: (slider.height - height) / 2
        width: slider.knob
        height: slider.knob
        radius: slider.knob / 2
        color: "white"
        border { color: Colors.accentOrange; width: slider.visualFocus ? 2 : 0 }
    }
}
