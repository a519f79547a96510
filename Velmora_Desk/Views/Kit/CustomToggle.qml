import QtQuick
import QtQuick.Templates as T

// The switch of all settings. `text` is not shown; it is what a screen reader says.
T.Switch {
    id: toggle

    property real circleSize: 18
    property color toggleColor: Colors.toggleOnOrange

    implicitWidth: 46
    implicitHeight: 24
    hoverEnabled: true
    opacity: enabled ? 1 : 0.4
    scale: checked ? 1 : 0.95
    Behavior on scale { NumberAnimation { duration: 200; easing.type: Easing.InOutQuad } }

    background: Rectangle {
        radius: Math.min(18, height / 2)
        color: toggle.checked ? toggle.toggleColor : "white"
        border { color: toggle.visualFocus ? Colors.accentOrangeLight : "white"; width: toggle.checked || toggle.visualFocus ? 2 : 0 }

        Rectangle {
            anchors.fill: parent
            radius: parent.radius
            gradient: Gradient {
                GradientStop { position: 0; color: "#59000000" }
                GradientStop { position: 1; color: "transparent" }
            }
        }
    }

    indicator: Rectangle {
        readonly property real inset: toggle.checked ? 3 : 2

        x: toggle.checked ? toggle.width - width - inset : inset
        y: (toggle.height - height) / 2
        width: Math.min(toggle.circleSize, toggle.height - 2 * inset)
        height: width
        radius: width / 2
        color: toggle.checked ? "white" : toggle.hovered ? "black" : "#E68E8E93"
        Behavior on x { NumberAnimation { duration: 200; easing.type: Easing.InOutQuad } }
        Behavior on color { ColorAnimation { duration: 200 } }
    }
}
