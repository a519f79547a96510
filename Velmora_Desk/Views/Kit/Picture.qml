import QtQuick

// One of the program's own drawings, by name, sharp at any size.
Image {
    property string name

    // An icon is drawn twice as fine, so that it stays sharp between two pixels and in a scaled window.
    readonly property int fineness: width <= 64 ? 2 : 1

    source: name ? "qrc:/images/" + name + ".svg" : ""
    sourceSize: Qt.size(width * fineness, height * fineness)
    fillMode: Image.PreserveAspectFit
}
