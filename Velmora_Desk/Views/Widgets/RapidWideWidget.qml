import QtQuick

WidgetPlate {
    id: widget

    height: 105

    Picture { x: 16; anchors.verticalCenter: parent.verticalCenter; width: 50; height: 50; name: "rapidtaskIcon" }
    WidgetText {
        anchors { fill: parent; margins: 12; leftMargin: 76 }
        text: widget.entry.title
        size: 16
        wrapMode: Text.Wrap
        elide: Text.ElideRight
        verticalAlignment: Text.AlignVCenter
    }
}
