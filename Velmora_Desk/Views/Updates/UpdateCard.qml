import QtQuick
import QtQuick.Layouts

// One update: what it is, what is new in it, and what waits behind it.
FocusScope {
    id: card

    required property var offer
    signal skipped
    signal accepted

    // Another update may take the place of the one that somebody is about to accept.
    readonly property string update: offer.updateTitle + offer.version
    onUpdateChanged: Modals.guard?.holdBack(card)

    width: 600
    height: 400
    focus: true
    Accessible.role: Accessible.Dialog

    Rectangle {
        anchors.fill: parent
        radius: 20
        color: Colors.accentOrange
        border { color: "black"; width: 1.8 }
    }
    ColumnLayout {
        anchors { fill: parent; margins: 30; topMargin: 22; bottomMargin: 24 }
        spacing: 10

        Item {
            Layout.fillWidth: true
            implicitHeight: 40

            Picture { width: 40; height: 40; name: "info_icon" }
            Pressable {
                id: skip
                anchors { right: parent.right; verticalCenter: parent.verticalCenter }
                width: 52
                height: 32
                text: "Skip"
                focus: true // so that Return, pressed unawares, installs nothing
                onClicked: card.skipped()

                Label {
                    anchors.centerIn: parent
                    text: skip.text
                    size: 16
                    font.underline: skip.hovered
                    opacity: skip.hovered ? 1 : 0.8
                    scale: skip.hovered ? 1.15 : 1
                    Behavior on scale { NumberAnimation { duration: 150; easing.type: Easing.InOutQuad } }
                }
            }
        }
        ColumnLayout {
            spacing: 6
            Label { text: card.offer.updateTitle ?? ""; size: 24 }
            Label { Layout.fillWidth: true; text: card.offer.currentVersionLine ?? ""; size: 11; opacity: 0.9; elide: Text.ElideRight }
            Label {
                Layout.fillWidth: true
                visible: text
                text: card.offer.notice ?? ""
                size: 12
                lineHeight: 1.2
                wrapMode: Text.Wrap
                maximumLineCount: 6
                elide: Text.ElideRight
            }
        }
        RowLayout {
            Layout.topMargin: 5
            Layout.leftMargin: 10
            Layout.rightMargin: 10
            spacing: 10

            Label { Layout.alignment: Qt.AlignBaseline; text: "What's New"; size: 18 }
            Label { Layout.alignment: Qt.AlignBaseline; text: "V " + card.offer.version; opacity: 0.8 }
            Label {
                Layout.alignment: Qt.AlignBaseline
                Layout.fillWidth: true
                text: card.offer.lastModified ?? ""
                size: 9
                opacity: 0.8
                elide: Text.ElideRight
            }
        }
        ReleaseNotes {
            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.leftMargin: 10
            Layout.rightMargin: 10
            notes: card.offer.whatsNew ?? []
            upNext: card.offer.upNext ?? []
        }
        CardButton {
            Layout.alignment: Qt.AlignHCenter
            implicitWidth: 520
            implicitHeight: 68
            radius: 20
            text: "UPDATE"
            onClicked: card.accepted()
        }
    }
}
