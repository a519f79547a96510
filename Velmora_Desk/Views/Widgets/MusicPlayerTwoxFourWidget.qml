import QtQuick

WidgetPlate {
    width: 432
    height: 200

    Column {
        anchors.centerIn: parent
        spacing: Metrics.spacing

        WidgetText { text: "Music Playing"; size: 24 }
        WidgetText { text: "Source Name"; size: 12 }
        Picture { width: 400; height: 90; name: "progress_loader" }
    }
}
