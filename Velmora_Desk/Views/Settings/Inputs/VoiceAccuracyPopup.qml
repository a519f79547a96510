import QtQuick

// The levels of accuracy, in a box that points at what has opened it.
FocusScope {
    id: popup

    property string selectedAccuracy
    signal selection(string accuracy)

    width: 230
    height: 204
    NumberAnimation on opacity { from: 0; to: 1; duration: 200; easing.type: Easing.InOutQuad }

    Picture { anchors.fill: parent; name: "accuracy_popup" }
    Column {
        x: 10
        y: 10
        spacing: Metrics.spacing

        Repeater {
            model: ["Rapid", "Standard", "Accurate"]

            Choice {
                id: choice
                width: 210
                height: 50
                radius: 12
                text: modelData
                isSelected: text === popup.selectedAccuracy
                focus: isSelected
                background: Rectangle {
                    radius: choice.radius
                    color: choice.isSelected ? Colors.popupBackground : choice.hovered ? "#121212" : "transparent"
                }
                onClicked: popup.selection(text)

                AccuracyLevel { accuracy: choice.text }
            }
        }
    }
}
