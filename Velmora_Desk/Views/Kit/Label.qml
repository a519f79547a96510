import QtQuick
import QtQuick.Templates as T

// Text in the program's own font; large text is bold. Always plain: much of what is shown comes from the device or the
// user.
T.Label {
    property real size: 14

    font { family: Typeface.family; pixelSize: size; bold: size >= 40 }
    renderType: Text.QtRendering // stays sharp when the window is scaled
    renderTypeQuality: size >= 40 ? Text.VeryHighRenderTypeQuality : Text.DefaultRenderTypeQuality
    color: Colors.primaryText
    textFormat: Text.PlainText

    // A screen reader says a button by its name, and not its texts again.
    Accessible.ignored: {
        let around = parent
        while (around && !(around instanceof T.AbstractButton))
            around = around.parent
        return !!around
    }
}
