import QtQuick

// Small switches side by side. Of each, `options` has its `label` and its `column` in `settings`.
Row {
    id: row

    property var options
    property var settings
    signal switched(string column, bool on)

    topPadding: 8
    spacing: 15

    Repeater {
        model: row.options

        Row {
            spacing: 15

            Rectangle { width: Metrics.line; height: 24; visible: index > 0; color: Colors.mutedGray }
            Label {
                anchors.verticalCenter: parent.verticalCenter
                rightPadding: 10
                text: modelData.label
                size: 16
                Accessible.ignored: true
            }
            CustomToggle {
                circleSize: 20
                text: modelData.label
                isOn: row.settings[modelData.column] === 1
                onSwitched: on => row.switched(modelData.column, on)
            }
        }
    }
}
