import QtQuick

// Two discs that breathe against each other and send out a ripple, every 1.2 seconds.
Item {
    id: emblem

    property real baseSize
    property real coreSize
    property real rippleSize
    property real coreSwell

    component Beat: SequentialAnimation {
        property real peak

        loops: Animation.Infinite
        NumberAnimation { to: peak; duration: 700; easing.type: Easing.InOutQuad }
        PauseAnimation { duration: 150 }
        NumberAnimation { to: 1; duration: 350; easing.type: Easing.InOutQuad }
    }
    readonly property bool isSeen: visible && Window.visibility !== Window.Hidden && Window.visibility !== Window.Minimized

    Rectangle {
        id: ripple
        anchors.centerIn: parent
        width: emblem.rippleSize
        height: width
        radius: width / 2
        color: "#FF4F28"
        opacity: 0

        SequentialAnimation {
            running: emblem.isSeen

            PauseAnimation { duration: 650 }
            SequentialAnimation {
                loops: Animation.Infinite

                ParallelAnimation {
                    NumberAnimation { target: ripple; property: "scale"; from: 1; to: 6; duration: 700; easing.type: Easing.OutQuad }
                    NumberAnimation { target: ripple; property: "opacity"; from: 0.65; to: 0; duration: 700; easing.type: Easing.OutQuad }
                }
                PauseAnimation { duration: 500 }
            }
        }
    }
    Picture {
        anchors.centerIn: parent
        width: emblem.baseSize
        height: width
        name: "bluetooth_base"
        Beat on scale { peak: 0.2; running: emblem.isSeen }
    }
    Picture {
        anchors.centerIn: parent
        width: emblem.coreSize
        height: width
        sourceSize: Qt.size(width * emblem.coreSwell, height * emblem.coreSwell)
        name: "bluetooth_base2"
        Beat on scale { peak: emblem.coreSwell; running: emblem.isSeen }
    }
}
