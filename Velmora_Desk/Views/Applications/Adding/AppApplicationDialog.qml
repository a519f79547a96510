import QtQuick
import QtQuick.Templates as T

// Lists the applications of this computer, each with a button that adds it.
Modal {
    id: modal

    required property var dialog

    shown: dialog.isShown
    dim: "#66000000"
    onDismissed: dialog.closeDialog()

    FocusScope {
        width: Math.round(modal.width * 0.875)
        height: Math.round(modal.height * 0.85)
        Accessible.role: Accessible.Dialog
        Accessible.name: title.text

        Rectangle { anchors.fill: parent; radius: 20; color: "white" }
        FocusScope {
            anchors.fill: parent
            focus: true
            enabled: !modal.dialog.isloading
            opacity: enabled ? 1 : 0.5
            layer { enabled: modal.dialog.isloading; effect: Blur {} }

            Label { id: title; x: 56; anchors.verticalCenter: search.verticalCenter; text: "Add Applications"; size: 44; color: "black" }
            SearchField {
                id: search
                x: Math.round((title.x + title.width + close.x - width) / 2)
                y: 32
                width: 380
                focus: true
                size: 15
                color: "black"
                outline: "black"
                text: modal.dialog.text
                onTextEdited: {
                    modal.dialog.text = text
                    list.currentIndex = 0
                    list.positionViewAtBeginning()
                }
            }
            ListView {
                id: list
                anchors { fill: parent; margins: 32; topMargin: 90 }
                model: modal.dialog.rows
                visible: count > 0
                currentIndex: 0
                reuseItems: true
                highlightMoveDuration: 0
                activeFocusOnTab: true // the arrow keys go through its rows
                boundsBehavior: Flickable.StopAtBounds
                clip: true
                Accessible.role: Accessible.List
                Accessible.name: "Installed applications"
                T.ScrollBar.vertical: ColoredScrollBar {}

                delegate: InstalledApplicationRow {
                    required property int index

                    width: list.width
                    onActiveFocusChanged: if (activeFocus) list.currentIndex = index // also in a window that was opened again
                    onAddClicked: modal.dialog.addApplication(entry.id)
                    // Rows that the list keeps for later use are not drawn, but a screen reader would find them.
                    ListView.onPooled: visible = false
                    ListView.onReused: visible = true
                }
            }
            Label {
                anchors.centerIn: list
                visible: !modal.dialog.rows.count
                text: "Looks like there are No Matching Applications."
                size: 18
                color: "#8E8E93"
            }
            CloseButton {
                id: close
                anchors { right: parent.right; rightMargin: 24; verticalCenter: search.verticalCenter }
                width: 38
                height: 38
                ringColor: "black"
                ringGap: 5
                onClicked: modal.dialog.closeDialog()
            }
        }
        Column {
            anchors.centerIn: parent
            spacing: 16
            visible: modal.dialog.isloading

            RotatingLoader { anchors.horizontalCenter: parent.horizontalCenter }
            Label { text: "Syncing App data..."; size: 18; color: "black" }
        }
    }
}
