pragma Singleton
import QtQuick

// The modal layers that are open in the window, lowest first.
QtObject {
    property Item overlay // where they, and what is being dragged, are drawn
    property Item screens // what lies below all of them
    property Item guard // the `PressGuard` of the window
    property var open: []
    readonly property bool isBlurEffer: open.some(modal => modal.blurs)
}
