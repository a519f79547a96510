import QtQuick
import Velmora

// All controls that the screens share.
Flow {
    width: 1200
    spacing: 50

    Column {
        spacing: 20
        CustomToggle { text: "On"; isOn: true }
        CustomToggle { text: "Off" }
        CustomToggle { text: "Large, on"; isOn: true; width: 70; height: 36; circleSize: 30 }
        CustomToggle { text: "Large, off"; width: 70; height: 36; circleSize: 30 }
    }
    Column {
        spacing: 20
        CustomSlider { from: 0; to: 10; shownPlace: 0 }
        CustomSlider { from: 0; to: 10; shownPlace: 5 }
        CustomSlider { from: 0; to: 10; shownPlace: 10 }
    }
    Column {
        spacing: 20
        RotatingLoader {}
        RotatingWhiteLoader {}
        ToastMessage { text: "Settings saved" }
    }
    Column {
        spacing: 20
        CloseButton {}
        CloseAppButton {}
        PictureButton { width: 75; height: 75; picture: "right_arrow_button"; text: "Continue" }
        RoundedCorner {
            width: 100
            height: 40
            radius: 16
            corners: RoundedCorner.UIRectCorner.TopLeft | RoundedCorner.UIRectCorner.BottomRight
            color: Colors.accentOrange
        }
    }
    Row {
        spacing: 20
        AsyncAppIconView { iconName: "openbox" }
        AsyncAppIconView { iconName: "no-such-icon" }
        QbFilesImageView { width: 120; height: 75; fileName: "missing.png" }
    }
    SectionCard { title: "Gyroscope"; iconName: "tools_action"; toggleLabel: "Use Gyroscope"; isOn: true }
    Column {
        spacing: 20
        ToggleCard { title: "File Navigation"; subtitle: "Tilt the device to move through your files."; isOn: true }
        ToggleCard { title: "Game Mode"; subtitle: "Tilt the device to steer." }
    }
    ColoredScrollView {
        width: 300
        maxHeight: 150
        Column {
            spacing: 10
            Repeater {
                model: ["Mouse", "Keyboard", "Microphone", "Display", "Speaker", "Network", "Battery"]
                Label { text: modelData; size: 20 }
            }
        }
    }
}
