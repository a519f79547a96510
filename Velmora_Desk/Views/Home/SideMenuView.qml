import QtQuick

FocusScope {
    id: frame

    required property var screen
    readonly property var menu: screen.menu

    enabled: !!menu.selectedView // so that the keyboard begins in the first screen, which comes a moment later

    Rectangle {
        anchors.fill: parent
        color: "black"
    }

    SideMenuHeader {
        x: Metrics.gap
        y: Metrics.gap
        width: frame.width - 2 * x
        height: Math.round(frame.height * 0.15) - 48
        menu: frame.menu
        onFeedbackWanted: frame.screen.feedback.open()
    }

    SideMenuColumn {
        id: column

        property real share: frame.menu.isWide ? 0.22 : 0.09 // of the window, whose own width comes at once

        x: Metrics.gap
        z: 1 // its tooltips reach over its neighbour
        anchors { bottom: parent.bottom; bottomMargin: Metrics.gap }
        width: Math.round(frame.width * share)
        height: Math.round(frame.height * 0.824)
        visible: !frame.menu.isInProfile
        menu: frame.menu
        Behavior on share { NumberAnimation { duration: 300; easing.type: Easing.InOutQuad } }
    }

    ScreenView {
        anchors {
            left: column.visible ? column.right : parent.left
            right: parent.right
            top: column.top
            bottom: column.bottom
            leftMargin: Metrics.gap
            rightMargin: Metrics.gap
        }
        focus: true
        screen: frame.menu.selectedView
    }

    Modal {
        shown: frame.screen.feedback.isPresented
        dim: "#59000000"
        onDismissed: frame.screen.feedback.cancel()
        FeedbackDialog { dialog: frame.screen.feedback }
    }
}
