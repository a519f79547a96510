import QtQuick
import QtQuick.Templates as T

// The wide black button of a coloured card.
T.Button {
    id: button

    implicitHeight: 72
    hoverEnabled: true
    Keys.onReturnPressed: clicked()

    background: Rectangle {
        radius: 24
        color: button.down ? "#1E1E1E" : "black"
        border { color: "white"; width: button.hovered || button.visualFocus ? 1.5 : 0 }
    }
    contentItem: Item {
        Label { anchors.centerIn: parent; text: button.text; size: 17 }
    }
}
