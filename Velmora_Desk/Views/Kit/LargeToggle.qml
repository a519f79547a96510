// The switch above others.
CustomToggle {
    implicitWidth: 70
    implicitHeight: 36
    circleSize: 30
}
