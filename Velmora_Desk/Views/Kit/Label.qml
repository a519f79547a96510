import QtQuick

// Text in the program's own font; large text is bold. Always plain: much of what is shown comes from the device or the
// user.
Text {
    property real size: 14

    font { family: Typeface.family; pixelSize: size; bold: size >= 40 }
    renderType: size >= 40 ? Text.NativeRendering : Text.QtRendering // the latter rounds off what is large
    color: Colors.primaryText
    textFormat: Text.PlainText
}
