import QtQuick

// Only the device shows the real figures; here they stand still.
WidgetPlate {
    component SystemMetricRow: Row {
        id: metric

        property string label
        property real value: 0 // percent

        spacing: 6

        WidgetText { width: 28; text: metric.label; size: 9; opacity: 0.8 }
        Rectangle {
            y: 1
            width: 114
            height: 5
            radius: 3
            color: "#26FFFFFF"

            Rectangle {
                width: parent.width * metric.value / 100
                height: 5
                radius: 3
                color: metric.value >= 80 ? "#F5A623" : metric.value >= 60 ? "#7B7FE0" : "#5A5EC8"
            }
        }
        WidgetText { width: 28; text: Math.trunc(metric.value) + "%"; size: 9; horizontalAlignment: Text.AlignRight }
    }

    Column {
        anchors.centerIn: parent
        spacing: 11

        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            bottomPadding: 6
            spacing: 6

            Picture { y: -2; width: 16; height: 16; name: "ic_chart" }
            WidgetText { text: "SYS MONITOR"; size: 16 }
        }
        SystemMetricRow { label: "CPU" }
        SystemMetricRow { label: "MEM" }
        SystemMetricRow { label: "GPU" }
        FadingLine { width: parent.width }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 5

            Picture { y: -1; width: 12; height: 10; name: "ic_wifi" }
            WidgetText { text: "Network"; size: 9 }
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 8

            WidgetText { text: "↓ 0.0 Mbps"; size: 9 }
            WidgetText { text: "↑ 0.0 Mbps"; size: 9 }
        }
    }
}
