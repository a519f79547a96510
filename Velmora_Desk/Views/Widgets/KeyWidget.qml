import QtQuick

WidgetPlate {
    id: widget

    isDisc: true

    Column {
        anchors.centerIn: parent
        spacing: 4

        Picture { anchors.horizontalCenter: parent.horizontalCenter; width: 26; height: 22; name: widget.entry.picture }
        WidgetText {
            width: 66
            text: widget.entry.title
            size: 11
            minimumPixelSize: 8
            fontSizeMode: Text.HorizontalFit
            elide: Text.ElideRight
            horizontalAlignment: Text.AlignHCenter
        }
    }
}
