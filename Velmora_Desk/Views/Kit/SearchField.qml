import QtQuick

TextBox {
    placeholderText: "Search"
    size: 18
    leftPadding: 44
    outlineWidth: 2

    Picture {
        x: Metrics.padding
        anchors.verticalCenter: parent.verticalCenter
        width: 18
        height: 18
        name: "search_icon"
    }
}
