import QtQuick

// A dialog or a wait. While it is shown, all else in the window is blurred and takes no input, and the keyboard is its
// own; afterwards the keyboard is where it was. One that nobody has asked for waits until the person writes no more. Its
// content exists only meanwhile, in the middle of this item:
//
//     Modal {
//         shown: screen.showNotice
//         onDismissed: screen.closeNotice()
//         DialogCard { title: "Done"; onClosed: screen.closeNotice() }
//     }
Item {
    id: modal

    property bool shown: false
    property bool blurs: true
    property bool blocks: true // else it is a mere notice: pointer and keyboard stay with what lies below
    property color dim: "transparent" // over the whole window
    default property Component content

    // Escape was pressed. A layer that can't be closed leaves this alone.
    signal dismissed
    // A click that its content didn't take.
    signal clickedOutside

    anchors.fill: parent
    onShownChanged: {
        state_.isAskedFor = Modals.guard?.isAtWork ?? false
        state_.isFromBefore = false
        Qt.callLater(state_.follow)
    }
    Component.onCompleted: {
        state_.isFromBefore = shown
        Qt.callLater(state_.follow)
    }
    Component.onDestruction: state_.close()

    readonly property QtObject state_: QtObject {
        property Item sheet
        property Item focusBefore
        property bool isAskedFor // by a press of the person
        property bool isFromBefore // it was open when its screen was left: whoever wrote in it goes on there
        readonly property bool isUntimely: modal.blocks && !isAskedFor && !isFromBefore && (Modals.guard?.isWriting ?? false)
        onIsUntimelyChanged: Qt.callLater(follow)

        function follow() { modal.shown ? open() : close() }

        // The topmost layer that takes the keyboard.
        function topmost() { return Modals.open.filter(other => other.blocks).pop() }

        function open() {
            if (sheet || !Modals.overlay || isUntimely)
                return
            focusBefore = modal.Window.activeFocusItem
            Modals.open = Modals.open.concat(modal)
            sheet = modal.sheet_.createObject(Modals.overlay)
            if (!isAskedFor)
                Modals.guard.holdBack(sheet)
            if (modal.blocks)
                sheet.forceActiveFocus()
        }

        function close() {
            if (!sheet)
                return
            const hadKeyboard = modal.blocks ? topmost() === modal : sheet.activeFocus
            sheet.remove()
            sheet = null
            Modals.open = Modals.open.filter(other => other !== modal)
            if (!hadKeyboard)
                return
            const below = topmost()?.state_.sheet ?? Modals.screens
            below?.forceActiveFocus()
            if (focusBefore?.enabled && focusBefore.visible)
                focusBefore.forceActiveFocus()
        }
    }

    readonly property Component sheet_: FocusScope {
        id: sheet

        readonly property var above: Modals.open.slice(Modals.open.indexOf(modal) + 1)

        function remove() {
            visible = false
            place.active = false
            destroy()
        }

        anchors.fill: parent
        enabled: !above.some(other => other.blocks)
        layer { enabled: sheet.above.some(other => other.blurs); effect: Blur {} }
        Accessible.role: Accessible.LayeredPane
        Keys.onEscapePressed: modal.dismissed()

        Rectangle { anchors.fill: parent; color: modal.dim }
        MouseArea { anchors.fill: parent; visible: modal.blocks; onClicked: modal.clickedOutside() }
        Loader {
            id: place

            // Added up from all parents instead of mapped, so that it follows when any of them moves.
            readonly property rect area: {
                let x = 0, y = 0
                for (let item = modal; item && item !== Modals.screens && item !== Modals.overlay; item = item.parent) {
                    x += item.x
                    y += item.y
                }
                return Qt.rect(x, y, modal.width, modal.height)
            }

            // Content without a size of its own fills the area.
            x: area.x + (area.width - width) / 2
            y: area.y + (area.height - height) / 2
            focus: true
            sourceComponent: modal.content
            onLoaded: {
                item.focus = true
                if (!item.width && !item.height) {
                    width = Qt.binding(() => area.width)
                    height = Qt.binding(() => area.height)
                }
            }
        }
    }
}
