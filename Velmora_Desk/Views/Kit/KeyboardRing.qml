import QtQuick

// Shows that the keyboard is on a control, and brings the control into view.
Rectangle {
    required property Item control
    property Item ringed: control // or one of its parts
    property color tint: "white"
    property real gap: 0 // between the control and the ring; around a white control the white ring needs one

    anchors { fill: ringed; margins: -gap }
    z: 1
    visible: control.visualFocus
    color: "transparent"
    border { color: tint; width: 2 }
    onVisibleChanged: if (visible) Scrolling.reveal(this)
}
