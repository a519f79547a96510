import QtQuick
import QtQuick.Templates as T

T.Button {
    id: button

    implicitWidth: 34
    implicitHeight: 34
    text: "Close"
    hoverEnabled: true

    background: Rectangle {
        radius: width / 2
        color: button.down ? Qt.darker(Colors.closeRed, 1.2) : Colors.closeRed
        border { color: "white"; width: button.visualFocus ? 2 : 0 }
    }
    contentItem: Picture { name: "close_dialogue" }
}
