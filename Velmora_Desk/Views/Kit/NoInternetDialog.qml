import QtQuick

// What the person has asked for needs the internet. `dialog` has `showInternetDialog`, `openNetworkSettings()` and
// `closeNoInternetDialog()`.
Modal {
    id: notice

    required property var dialog
    property string message

    shown: dialog.showInternetDialog
    blurs: false
    dim: "#99000000"
    onDismissed: dialog.closeNoInternetDialog()

    DialogCard {
        color: Colors.noInternetCard
        title: "No Internet Connection"
        message: notice.message
        buttonText: "Open Settings"
        onClicked: notice.dialog.openNetworkSettings()
        onClosed: notice.dialog.closeNoInternetDialog()
    }
}
