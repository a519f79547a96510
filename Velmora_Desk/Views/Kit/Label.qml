import QtQuick
import QtQuick.Templates as T

// Text in the program's own font; large text is bold. Always plain: much of what is shown comes from the device or the
// user.
T.Label {
    property real size: 14

    font { family: Typeface.family; pixelSize: size; bold: size >= 40 }
    renderType: size >= 40 ? Text.NativeRendering : Text.QtRendering // the latter rounds off what is large
    color: Colors.primaryText
    textFormat: Text.PlainText
}
