import QtQuick

WidgetPlate {
    id: widget

    Picture { anchors.horizontalCenter: parent.horizontalCenter; y: 34; width: 100; height: 100; name: "rapidtaskIcon" }
    WidgetText {
        anchors { fill: parent; margins: 12; topMargin: 146 }
        text: widget.entry.title
        size: 17
        wrapMode: Text.Wrap
        elide: Text.ElideRight
        horizontalAlignment: Text.AlignHCenter
        verticalAlignment: Text.AlignVCenter
    }
}
