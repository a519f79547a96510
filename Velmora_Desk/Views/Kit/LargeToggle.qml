// A master switch, larger than those below it.
CustomToggle {
    implicitWidth: 70
    implicitHeight: 36
    circleSize: 30
}
