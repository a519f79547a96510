import QtQuick

// Shows the accuracy of voice typing, and on a click the levels to choose from.
Pressable {
    id: face

    property string selectedAccuracy
    property bool showPopup: false
    signal selection(string accuracy)

    implicitWidth: 210
    implicitHeight: 50
    radius: 6
    text: "Select Accuracy"
    Accessible.description: level.title
    background: Rectangle { radius: face.radius; color: "black" }
    onClicked: showPopup = true

    AccuracyLevel { id: level; accuracy: face.selectedAccuracy }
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
