import QtQuick

FocusScope {
    id: about

    required property var screen
    readonly property real cardHeight: height * 0.94

    Panel { anchors.fill: parent }

    Row {
        anchors.centerIn: parent
        spacing: Metrics.padding

        Rectangle {
            width: Math.min(420, about.width - versions.width - 3 * Metrics.padding)
            height: about.cardHeight
            radius: 16
            color: Colors.cardBackground

            Column {
                anchors.centerIn: parent
                spacing: 38

                Picture { width: 350; height: about.height * 0.6; name: "touchmouse_image" }
                Label { anchors.horizontalCenter: parent.horizontalCenter; text: "Velmora"; size: 30 }
            }
        }
        VersionCard { id: versions; height: about.cardHeight; screen: about.screen }
    }

    Modal {
        shown: about.screen.isCheckingForUpdate
        RotatingLoader {}
    }
    Modal {
        shown: about.screen.showNoUpdateDialog
        dim: "#99000000"
        onDismissed: about.screen.closeNoUpdateDialog()

        DialogCard {
            width: 420
            height: 190
            color: "#E6C800"
            iconSize: 30
            title: "No Update Available"
            titleSize: 20
            message: about.screen.doubts || "You are already on the latest version."
            messageSize: 13
            onClosed: about.screen.closeNoUpdateDialog()
        }
    }
    Modal {
        shown: about.screen.checkFailure
        dim: "#99000000"
        onDismissed: about.screen.closeCheckFailure()

        DialogCard {
            width: 420
            color: Colors.downloadCard
            iconSize: 30
            title: "Could Not Update"
            titleSize: 20
            message: about.screen.checkFailure
            messageSize: 13
            onClosed: about.screen.closeCheckFailure()
        }
    }
    NoInternetDialog {
        dialog: about.screen
        blurs: true
        message: "Please enable internet access to load new update logs."
    }
}
