import QtQuick

GestureCard {
    id: card

    iconName: "gyroscope"
    title: "Gyroscope"
    toggleLabel: "Use Gyroscope"
    settings: gestures.gyroscope
    master: "useGyroscope"
    onChanged: (column, on) => gestures.updateGyroscopeOption(column, on)

    CardHint { text: "Tilt the mouse to Navigate through files or Play racing Games" }
    OptionWell {
        Rectangle {
            width: parent.width
            height: 85
            radius: 20
            color: Colors.popupBackground

            Label { x: 26; y: 14; text: slider.text; size: 20; Accessible.ignored: true }
            CustomSlider {
                id: slider
                x: 24
                y: 38
                width: parent.width - 2 * x
                text: "Sensitivity"
                to: 100
                shownPlace: card.settings.sensitivityValue ?? 50
                onWanted: place => card.gestures.setSensitivity(place)
            }
        }
        GestureOption { family: card; column: "fileNavigation"; title: "File Navigation"; subtitle: "Gyroscope will Use Arrow keys to Navigate" }
        GestureOption {
            family: card
            height: 120
            column: "gameMode"
            title: "Game Mode"
            subtitle: "With Game Mode on, lifting the mouse enables gyroscope controls - WASD to steer, clicks for boost and brake. Disables on mouse movements."
        }
    }
}
