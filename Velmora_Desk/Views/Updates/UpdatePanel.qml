import QtQuick

// What a running update reports, in front of all else.
Rectangle {
    id: panel

    property string title
    property string subtitle
    property real subtitleSize: 14
    property string notice // below the subtitle
    property real boxHeight: 170
    property alias boxColor: box.color
    default property alias details: column.data

    anchors.fill: parent
    color: "#99000000"

    data: Rectangle {
        id: box
        anchors.centerIn: parent
        width: 480
        height: Math.max(panel.boxHeight, column.height + 2 * column.y)
        radius: 20
        color: "#007AFF"
        Accessible.role: Accessible.AlertMessage
        Accessible.description: panel.title

        Column {
            id: column
            x: 20
            y: 20
            width: box.width - 2 * x
            spacing: 6

            Picture { width: 35; height: 35; name: "info_icon" }
            Label { width: parent.width; topPadding: 6; text: panel.title; size: 20; wrapMode: Text.Wrap }
            Label {
                width: parent.width
                visible: text
                text: panel.subtitle
                size: panel.subtitleSize
                wrapMode: Text.Wrap
                maximumLineCount: 6
                elide: Text.ElideRight
                lineHeight: 1.2
            }
            Label { width: parent.width; visible: text; text: panel.notice; size: 13; wrapMode: Text.Wrap }
        }
    }
}
