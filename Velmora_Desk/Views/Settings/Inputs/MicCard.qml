import QtQuick

PanelCard {
    id: card

    required property var screen

    iconName: "mic"
    title: "Mic"
    toggleLabel: "Speech to Text"
    isOn: screen.speechToText
    isExpanded: screen.isExpandedMic
    onSwitched: on => screen.setSpeechToText(on)
    onFlipped: screen.isExpandedMic = !isExpanded

    CardHint { text: "Enable speech-to-text to use voice input instead of typing." }
    OptionWell {
        Rectangle {
            width: parent.width
            height: 70
            radius: 14
            color: Colors.popupBackground

            Column {
                x: 20
                anchors.verticalCenter: parent.verticalCenter
                spacing: 5

                Label { text: "Voice To Text"; size: 18 }
                Label { text: "Select Accuracy"; size: 12; color: Colors.captionText; Accessible.ignored: true }
            }
            AccuracySelectorView {
                anchors { right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
                selectedAccuracy: card.screen.selectedAccuracy
                onSelection: accuracy => card.screen.selectAccuracy(accuracy)
            }
        }
    }
    Item { width: 1; height: 15 }
    OptionWell {
        SwitchCard {
            title: "Push to Start"
            subtitle: "Push once to start & Push once to stop"
            isOn: card.screen.instantMic
            onSwitched: on => card.screen.setPushToStart(on)
        }
        SwitchCard {
            title: "Push to Talk"
            subtitle: "Push to record, release to stop"
            isOn: card.screen.holdToActivateMic
            onSwitched: on => card.screen.setPushToTalk(on)
        }
    }
}
