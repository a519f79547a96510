import QtQuick

// The content of a `Modal` of the screen that has asked for it.
DialogCard {
    id: card

    required property var dialog

    color: Colors.downloadCard
    title: "Download Voice Model"
    message: dialog.isDownloading && dialog.isStalled
             ? "The server has stopped answering. You can wait for it, or close this and try again later."
             : dialog.isDownloading
             ? "Downloading the selected model.. " + Math.floor(dialog.downloadProgress * 100) + "% completed"
             : "You need to download model to use this option"
    buttonText: dialog.isDownloading ? "Downloading..." : "Download"
    isButtonEnabled: !dialog.isDownloading
    onClicked: dialog.startDownload()
    onClosed: dialog.closeDialog()

    NoInternetDialog {
        dialog: card.dialog
        message: "Please enable internet access to download the model"
    }
}
