import QtQuick

WidgetPlate {
    id: widget

    property size iconSize: "35x30"

    isDisc: true

    Picture { anchors.centerIn: parent; width: widget.iconSize.width; height: widget.iconSize.height; name: widget.entry.picture }
}
