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

            AccuracyButton {
                readonly property bool isSelected: accuracy === popup.selectedAccuracy

                accuracy: modelData
                radius: 12
                color: isSelected ? Colors.popupBackground : hovered ? "#121212" : "transparent"
                focus: isSelected
                Accessible.role: Accessible.RadioButton
                isChecked: isSelected
                onClicked: popup.selection(accuracy)
            }
        }
    }
}
