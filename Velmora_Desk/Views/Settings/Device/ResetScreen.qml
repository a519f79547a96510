import QtQuick

FocusScope {
    id: view

    required property var screen

    component Page: Panel {
        property bool shown
        property Item harmless // gets the keyboard when the page is turned

        anchors.fill: parent
        opacity: shown ? 1 : 0
        visible: shown || opacity > 0
        enabled: shown
        clip: true
        onEnabledChanged: if (enabled && view.activeFocus) harmless?.forceActiveFocus()
        Behavior on opacity { NumberAnimation { duration: Metrics.animation; easing.type: Easing.OutQuad } }
    }
    component Title: Label {
        anchors.horizontalCenter: parent.horizontalCenter
        size: 38
    }
    component Foot: Column {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: 50 }
        spacing: 24
    }
    component PageIndicator: Picture {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 70
        height: 15
    }

    Page {
        shown: !view.screen.isContinueTap
        harmless: continueButton
        color: Colors.cardBackground

        Title { y: 40; text: "Factory reset this device ( Velmora )" }
        Picture {
            anchors { centerIn: parent; horizontalCenterOffset: (width - 307) / 6; verticalCenterOffset: -20 }
            width: view.screen.isImageBig ? 600 : 307
            height: 230
            sourceSize: Qt.size(307, 230)
            fillMode: Image.Stretch
            name: "arrow_image"
            Behavior on width { NumberAnimation { duration: Metrics.animation; easing.type: Easing.InOutQuad } }
        }
        Foot {
            ResetButton { id: continueButton; text: "CONTINUE"; onClicked: view.screen.continueTapped() }
            PageIndicator { name: "indicator_1" }
        }
    }

    Page {
        shown: view.screen.isContinueTap
        enabled: shown && !view.screen.isResetTap
        harmless: notNow
        color: "#78000B"

        Picture { anchors { right: parent.right; bottom: parent.bottom } width: 900; height: 700; name: "big_arrow" }
        Title { y: Metrics.pick(60, 40); text: "Erase all data ( factory reset )" }
        Column {
            x: 110
            anchors { verticalCenter: parent.verticalCenter; verticalCenterOffset: -60 }
            spacing: 14

            Label { bottomPadding: 16; text: "This will erase all data from your device’s Internal storage"; size: 22 }
            Repeater {
                model: ["Profiles and their settings", "Home screens and widgets", "Applications and their shortcuts", "Rapid tasks"]
                Label { text: "•  " + modelData; size: 18; color: Colors.lightText }
            }
        }
        Foot {
            ResetButton { text: "RESET ALL"; isRedAtRest: true; onClicked: view.screen.resetAllTapped() }
            Pressable {
                id: notNow
                anchors.horizontalCenter: parent.horizontalCenter
                width: 170
                height: 44
                text: "NOT NOW"
                onClicked: view.screen.notNowTapped()

                Label { anchors.centerIn: parent; text: parent.text; size: 25 }
            }
            PageIndicator { name: "indicator_2" }
        }
    }

    Page {
        shown: view.screen.isResetTap
        visible: shown // it leaves at once
        color: Colors.accentOrange

        PulsingEmblem { anchors.fill: parent; baseSize: 580; coreSize: 200; coreSwell: 1.6; rippleSize: 250 }
        PictureButton {
            anchors.centerIn: parent
            width: 200
            height: 200
            picture: "trash"
            text: "Erasing"
            onClicked: view.screen.closeOverlay()
        }
    }
}
