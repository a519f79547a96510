import QtQuick

WidgetPlate {
    Column {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 10 }
        spacing: 6

        WidgetText { x: 14; text: "Music Playing"; size: 16 }
        WidgetText { x: 14; bottomPadding: 8; text: "Source Name"; size: 8 }
        Row {
            Picture { width: 95; height: 60; name: "previous_button" }
            Picture { width: 95; height: 60; name: "next_button" }
        }
        Rectangle {
            width: 190
            height: 60
            radius: 28
            color: Colors.accentOrange

            Picture { anchors.centerIn: parent; width: 20; height: 20; name: "pause" }
        }
    }
}
