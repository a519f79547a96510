import QtQuick

SettingsPanels {
    id: panels

    required property var screen

    art: Picture { anchors.centerIn: parent; width: 500; height: 500; name: "trackpad" }

    TrackpadCard {
        view: panels
        isExpanded: panels.screen.isExpanded
        Component.onCompleted: Qt.callLater(() => growsSlowly = true) // it may open by itself
        onHeaderClicked: panels.screen.isExpanded = !isExpanded
    }
    CornerSwipeCard {
        view: panels
        onHeaderClicked: isExpanded = !isExpanded
    }
    HyperKeysCard {
        view: panels
        onHeaderClicked: isExpanded = !isExpanded
    }
    GyroscopeCard {
        view: panels
        isExpanded: panels.screen.isExpandedGyroscope
        onHeaderClicked: panels.screen.isExpandedGyroscope = !isExpanded
    }
}
