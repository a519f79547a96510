import QtQuick

// Three dots that open, under the pointer or the keyboard, to a trash can and a copy button.
FocusScope {
    id: menu

    property string taskName
    readonly property bool isOpen: hover.hovered || activeFocus
    signal copyClicked
    signal deleteClicked

    width: isOpen ? 102 : 30
    height: 30

    HoverHandler { id: hover }
    MouseArea { anchors.fill: parent } // a click beside a button is not meant for the card

    Pressable {
        anchors.right: parent.right
        width: 30
        height: 30
        radius: 4
        focusPolicy: Qt.TabFocus
        ringColor: Colors.accentOrange
        text: "Options of " + menu.taskName

        Rectangle { x: 5; width: 20; height: 30; radius: 4; visible: menu.isOpen }
        Picture { anchors.centerIn: parent; width: 4; height: 18; name: menu.isOpen ? "menu_icon_black" : "menu_icon" }
    }
    Loader {
        active: menu.isOpen
        opacity: active ? 1 : 0
        Behavior on opacity { NumberAnimation { duration: Metrics.animation; easing.type: Easing.OutQuad } }

        sourceComponent: Rectangle {
            width: 70
            height: 30
            radius: 4

            Row {
                anchors.centerIn: parent
                spacing: 2

                Choice { picture: hovered ? "trash_outerfill" : "trash_outline"; verb: "Delete"; onClicked: menu.deleteClicked() }
                Choice {
                    picture: hovered ? "copy_outerfill" : "copy_outline"
                    verb: "Copy"
                    onClicked: menu.copyClicked()
                }
            }
        }
    }

    component Choice: PictureButton {
        property string verb

        width: 30
        height: 30
        padding: 4
        focusPolicy: Qt.TabFocus
        ringColor: Colors.accentOrange
        text: verb + " " + menu.taskName
    }
}
