import QtQuick

// Shows the accuracy of voice typing, and on a click the levels to choose from.
AccuracyButton {
    id: face

    property string selectedAccuracy
    property bool showPopup: false
    signal selection(string accuracy)

    accuracy: selectedAccuracy
    text: "Select Accuracy"
    Accessible.description: title
    radius: 6
    color: "black"
    onClicked: showPopup = true

    Item {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.top; bottomMargin: 2 }
        width: 230
        height: 204

        Modal {
            shown: face.showPopup
            blurs: false
            onDismissed: face.showPopup = false
            onClickedOutside: face.showPopup = false

            VoiceAccuracyPopup {
                selectedAccuracy: face.selectedAccuracy
                onSelection: accuracy => {
                    face.showPopup = false
                    face.selection(accuracy)
                }
            }
        }
    }
}
