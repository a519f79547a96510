import QtQuick

// The switch of all settings. `text` is not shown; it is what a screen reader says.
Pressable {
    id: toggle

    readonly property bool takesEachClick: true // who flips it back at once means that
    property bool isOn: false
    // The person has clicked it. The switch itself follows `isOn`.
    signal switched(bool on)

    property real circleSize: 18
    property color toggleColor: Colors.toggleOnOrange

    implicitWidth: 46
    implicitHeight: 24
    radius: Math.min(18, height / 2)
    ringGap: 5
    checkable: true
    isChecked: isOn
    Accessible.onToggleAction: press()
    onClicked: switched(!isOn)
    scale: isOn ? 1 : 0.95
    Behavior on scale { NumberAnimation { duration: 200; easing.type: Easing.InOutQuad } }

    background: Rectangle {
        radius: toggle.radius
        color: toggle.isOn ? toggle.toggleColor : "white"
        border { color: "white"; width: toggle.isOn ? 2 : 0 }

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
        readonly property real inset: toggle.isOn ? 3 : 2

        x: toggle.isOn ? toggle.width - width - inset : inset
        y: (toggle.height - height) / 2
        width: Math.min(toggle.circleSize, toggle.height - 2 * inset)
        height: width
        radius: width / 2
        color: toggle.isOn ? "white" : toggle.hovered ? "black" : "#E68E8E93"
        Behavior on x { NumberAnimation { duration: 200; easing.type: Easing.InOutQuad } }
        Behavior on color { ColorAnimation { duration: 200 } }
    }
}
