import QtQuick

// One of `RapidTags.categoryItems`, to be chosen. Under the pointer it tells its name.
Choice {
    id: chip

    required property var item
    property real iconSize: 20
    property bool hasHoverLook: true
    readonly property bool isHovered: hasHoverLook && hovered

    implicitWidth: 49
    implicitHeight: 49
    padding: 2
    radius: 8
    text: item.name

    contentItem: Item {
        Rectangle {
            anchors.fill: parent
            radius: chip.radius
            color: chip.isSelected ? Colors.accentOrange : Colors.cardBackground
            border { color: chip.isHovered ? Colors.accentOrange : "#353535"; width: chip.isHovered ? 1.5 : 1 }
            scale: chip.isHovered ? 1.08 : 1
            Behavior on color { ColorAnimation { duration: 100; easing.type: Easing.InOutQuad } }
            Behavior on scale { NumberAnimation { duration: 150; easing.type: Easing.InOutQuad } }
        }
        Picture { anchors.centerIn: parent; width: chip.iconSize; height: width; name: chip.item.icon }
    }

    Tooltip { shown: chip.isHovered || chip.visualFocus; text: chip.text }
}
