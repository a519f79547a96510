import QtQuick

// Leads from the list of rapid tasks to where they are placed on the home grid, and back.
Pressable {
    id: button

    implicitWidth: 48
    implicitHeight: 48
    radius: 24
    text: "Go To Rapid"

    background: Rectangle {
        radius: button.radius
        color: Colors.cardBackground
        border { color: button.hovered ? "#CCFFFFFF" : Colors.borderGray; width: 1 }
        Behavior on border.color { ColorAnimation { duration: Metrics.animation } }
    }

    Picture { anchors.centerIn: parent; width: 22; height: 22; name: "rapidtaskIcon" }
    Tooltip { shown: button.hovered || button.visualFocus; text: button.text }
}
