import QtQuick

// Text in the program's own font. Always plain: much of what is shown comes from the device or the user.
Text {
    property real size: 14

    font.family: Typeface.family
    font.pixelSize: size
    color: Colors.primaryText
    textFormat: Text.PlainText
}
