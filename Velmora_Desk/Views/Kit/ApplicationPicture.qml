import QtQuick

// The icon of one of the user's applications.
Image {
    height: width
    sourceSize: Qt.size(2 * width, 2 * width)
    fillMode: Image.PreserveAspectFit
    asynchronous: true
}
