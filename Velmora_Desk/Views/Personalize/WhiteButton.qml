import QtQuick

Pressable {
    id: button

    property bool isSmall: false

    width: isSmall ? 100 : 450
    height: isSmall ? 40 : 60
    radius: isSmall ? 10 : 14
    opacity: enabled ? 1 : 0.5
    ringGap: 5

    background: Rectangle { radius: button.radius; color: button.down ? "#D9D9D9" : button.hovered ? Colors.lightText : "white" }
    contentItem: Item {
        WidgetText { anchors { centerIn: parent; verticalCenterOffset: 1 } text: button.text; size: button.isSmall ? 14 : 24; color: "black" }
    }
}
