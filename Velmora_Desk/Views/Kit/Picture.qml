import QtQuick

// One of the program's own drawings, by name, sharp at any size.
Image {
    property string name

    source: name ? "qrc:/images/" + name + ".svg" : ""
    sourceSize: Qt.size(width, height)
    fillMode: Image.PreserveAspectFit
}
