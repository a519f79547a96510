import QtQuick

// A picture of the image folder that fills its place, or a grey card when there is none.
Item {
    property string fileName
    property alias radius: card.radius

    Image {
        id: image
        anchors.fill: parent
        source: fileName ? imageCache.source(fileName, imageCache.revision) : ""
        sourceSize.width: width
        fillMode: Image.PreserveAspectCrop
        asynchronous: true
    }

    Rectangle {
        id: card
        anchors.fill: parent
        color: "#408E8E93"
        visible: image.status !== Image.Ready

        Picture {
            anchors.centerIn: parent
            width: 40
            height: 40
            name: "photo"
            opacity: 0.5
        }
    }
}
