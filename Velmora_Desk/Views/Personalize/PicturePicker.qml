import QtQuick
import Velmora

// Asks the person for pictures on this computer.
Item {
    id: picker

    readonly property string title: "Add from PC"

    signal picked(var files)

    function open() { desktop.open(title, "Pictures", ["image/png", "image/jpeg", "image/tiff"]) }

    anchors.fill: parent

    DesktopFileDialog {
        id: desktop

        onChosen: files => picker.picked(files)
        onUnavailable: plain.shown = true
    }

    Modal {
        id: plain

        onDismissed: shown = false

        PlainPicturesDialog {
            title: picker.title
            folder: desktop.homeFolder
            onRejected: plain.shown = false
            onAccepted: files => {
                plain.shown = false
                picker.picked(files)
            }
        }
    }
}
