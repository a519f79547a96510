import QtQuick

FocusScope {
    id: indicator

    required property var screen
    readonly property var step: screen.nameEnter

    Rectangle {
        anchors.fill: parent
        color: "black"
    }

    // How far the first steps have come. The bars make way while the name is being saved.
    component StepBar: Rectangle {
        property real share

        width: indicator.step.showLoading ? 0 : indicator.width * share - 5
        height: 53
        radius: 25
        Behavior on width { NumberAnimation { duration: 450; easing.type: Easing.InOutQuad } }
    }

    Row {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 50 }
        spacing: 13

        StepBar {
            share: 0.85
            gradient: Gradient {
                orientation: Gradient.Horizontal
                GradientStop { position: 0; color: Colors.accentOrange }
                GradientStop {
                    position: 1
                    color: indicator.step.profileName ? Colors.accentOrange : Colors.accentOrangeLight
                }
            }
        }
        StepBar {
            share: 0.075
            color: Colors.accentOrangeLight
        }
    }

    NameEnterScreen {
        anchors.fill: parent
        focus: true
        screen: indicator.step
    }
}
