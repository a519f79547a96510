import QtQuick

// The card of the first pending update, and in front of it the reports of a running one. Hidden while there is neither.
Modal {
    id: dialog

    required property var updates
    readonly property var panels: updates.panels
    property real presence: updates.isShowingAnything ? 1 : 0

    shown: presence > 0
    blurs: false
    dim: Qt.rgba(0, 0, 0, 0.55 * presence)
    onDismissed: if (!panels.isAnyShown) updates.skip()
    Behavior on presence { NumberAnimation { duration: 150; easing.type: Easing.InOutQuad } }

    component Report: UpdatePanel { notice: dialog.panels.notice }

    FocusScope {
        opacity: dialog.presence

        Loader {
            anchors.centerIn: parent
            active: "updateTitle" in dialog.updates.card
            enabled: !dialog.panels.isAnyShown
            focus: true
            sourceComponent: UpdateCard {
                offer: dialog.updates.card
                onSkipped: dialog.updates.skip()
                onAccepted: dialog.updates.performUpdate()
            }
        }
        Report {
            visible: dialog.panels.isDownloadingApk
            title: "Downloading..."
            subtitle: dialog.panels.downloadSubMessage
        }
        Report {
            visible: dialog.panels.showUSBDialog
            boxColor: Colors.downloadCard
            title: "USB Connection Required"
            subtitle: "Connect USB, enable Data Transfer, and select Connect via wire on PC for faster update..."
        }
        Report {
            visible: dialog.panels.showUpdatingDialog
            title: dialog.panels.updatingMessage
            subtitle: dialog.panels.updatingSubMessage
        }
        Report {
            visible: dialog.panels.showMtkStatus
            boxHeight: 200
            title: dialog.panels.mtkTitle
            subtitle: dialog.panels.mtkSub
            subtitleSize: 13

            UpdateProgress { width: parent.width; value: dialog.panels.mtkProgress }
        }
    }
}
