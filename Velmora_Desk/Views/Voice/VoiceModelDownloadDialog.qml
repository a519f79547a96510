import QtQuick

// Lies over the whole screen that has asked for it.
FocusScope {
    id: view

    required property var dialog

    VoiceDialogCard {
        anchors.centerIn: parent
        height: 275
        color: Colors.downloadCard
        title: "Download Voice Model"
        message: view.dialog.isDownloading
                 ? "Downloading the selected model.. " + Math.floor(view.dialog.downloadProgress * 100) + "% completed"
                 : "You need to download model to use this option"
        buttonText: view.dialog.isDownloading ? "Downloading..." : "Download"
        isButtonEnabled: !view.dialog.isDownloading
        focus: !view.dialog.showInternetDialog
        enabled: !view.dialog.showInternetDialog
        onClicked: view.dialog.startDownload()
        onClosed: view.dialog.closeDialog()
    }

    Rectangle {
        anchors.fill: parent
        z: 999
        visible: view.dialog.showInternetDialog
        color: "#99000000"

        MouseArea { anchors.fill: parent; hoverEnabled: true }
        VoiceDialogCard {
            anchors.centerIn: parent
            height: 250
            color: Colors.noInternetCard
            title: "No Internet Connection"
            message: "Please enable internet access to download the model"
            buttonText: "Open Settings"
            onClicked: view.dialog.openNetworkSettings()
            onClosed: view.dialog.closeNoInternetDialog()
        }
    }
}
