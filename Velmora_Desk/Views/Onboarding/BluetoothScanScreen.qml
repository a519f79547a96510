import QtQuick

Rectangle {
    id: scan

    required property var screen

    color: Colors.accentOrange

    Column {
        anchors.centerIn: parent
        width: parent.width - 80
        topPadding: 32
        spacing: 10

        Label {
            width: parent.width
            text: "Connect Via USB cable"
            size: 48
            color: "black"
            wrapMode: Text.Wrap
            horizontalAlignment: Text.AlignHCenter
        }
        Label {
            width: parent.width
            text: screen.connectionStatusText
            lineHeight: 1.3
            size: 15
            color: "#8C000000"
            wrapMode: Text.Wrap
            horizontalAlignment: Text.AlignHCenter
        }
        Item { width: 1; height: 30 }
        Picture {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 500
            height: 160
            name: "usb_connection_icons"
        }
    }

    SlideOver {
        shown: screen.usbScanUIViewModel.showHelloScreen
        Loader {
            anchors.fill: parent
            active: parent.visible
            sourceComponent: HelloScreen { screen: scan.screen.helloScreen }
        }
    }
    SlideOver {
        shown: screen.usbScanUIViewModel.showLoadingScreen
        Loader {
            anchors.fill: parent
            active: parent.visible
            sourceComponent: LoadingScreen {}
        }
    }
}
