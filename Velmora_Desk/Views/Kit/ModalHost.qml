import QtQuick
import Velmora

// All that is in the window: its content, and above that the layers of whatever `Modal` is shown in it.
FocusScope {
    id: host

    default property alias content: screens.data

    focus: true
    Keys.onPressed: event => event.accepted = !(event.modifiers & ~Qt.KeypadModifier) && keeper.leadOn(event.key)
    Component.onCompleted: {
        Modals.overlay = overlay
        Modals.screens = screens
        Modals.guard = guard
    }

    FocusKeeper { id: keeper }
    PressGuard { id: guard }
    Binding {
        target: Metrics
        property: "isFourteenInchDisplay"
        value: host.height > 0 && host.height < 800
    }
    Binding {
        target: Metrics
        property: "line"
        value: Math.max(1, host.height / host.Window.height) || 1
    }

    Rectangle { anchors.fill: parent; color: "black"; visible: Modals.isBlurEffer }
    FocusScope {
        id: screens
        anchors.fill: parent
        focus: true
        enabled: !Modals.open.some(modal => modal.blocks)
        layer { enabled: Modals.isBlurEffer; effect: Blur {} }
    }
    Item {
        id: overlay
        anchors.fill: parent
    }
}
