import QtQuick

SettingsPanels {
    id: panels

    required property var screen

    art: Picture { anchors.centerIn: parent; width: 500; height: 500; name: "trackpad" }

    TrackpadCard {
        screen: panels.screen
        isExpanded: screen.isExpanded
        Component.onCompleted: Qt.callLater(() => growsSlowly = true) // it may open by itself
        onHeaderClicked: screen.isExpanded = !isExpanded
    }
    CornerSwipeCard {
        screen: panels.screen
        isExpanded: screen.isExpandedcornerSwipeBar
        onHeaderClicked: screen.isExpandedcornerSwipeBar = !isExpanded
    }
    HyperKeysCard {
        screen: panels.screen
        isExpanded: screen.isExpandedHyperKeyBar
        onHeaderClicked: screen.isExpandedHyperKeyBar = !isExpanded
    }
    GyroscopeCard {
        screen: panels.screen
        isExpanded: screen.isExpandedGyroscope
        onHeaderClicked: screen.isExpandedGyroscope = !isExpanded
    }
}
