import QtQuick

// The drawer of applications. On the grid it takes drops, and its handles open it beyond this item.
Item {
    id: widget

    required property var entry
    required property var editor
    property bool isOnGrid: false

    readonly property var drawer: editor.drawer
    readonly property bool growsRight: isOnGrid && drawer.isExpandedLeft
    readonly property bool growsLeft: isOnGrid && drawer.isExpandedRight
    readonly property bool hidesCross: growsRight || growsLeft || pointed
    property Item pointed: null // the application under the pointer

    component Handle: Pressable {
        anchors.verticalCenter: parent.verticalCenter
        width: 22
        height: 85
        Accessible.description: widget.growsRight || widget.growsLeft ? "Open" : "Folded"

        contentItem: Item {
            Rectangle {
                anchors.centerIn: parent
                width: 5
                height: 65
                radius: 2.5
                color: parent.parent.hovered ? "white" : "#8E8E93"
            }
        }
    }

    width: 210
    height: 210
    Component.onCompleted: drawer.appear()

    WidgetPlate {
        x: !widget.growsLeft ? 0 : (widget.width - 440) / (widget.growsRight ? 2 : 1)
        width: widget.growsLeft || widget.growsRight ? 440 : 210
        radius: 30
        border.color: widget.isOnGrid && widget.drawer.isDrawerHovered ? Colors.accentOrange : "#4D8E8E93"
        Behavior on x { NumberAnimation { duration: Metrics.animation; easing.type: Easing.InOutQuad } }
        Behavior on width { NumberAnimation { duration: Metrics.animation; easing.type: Easing.InOutQuad } }

        Flickable {
            id: shelf

            anchors { fill: parent; leftMargin: 22; rightMargin: 22; topMargin: 22; bottomMargin: 22 }
            contentWidth: items.width
            interactive: false // a drag moves the drawer
            clip: true

            WheelHandler {
                acceptedDevices: PointerDevice.Mouse | PointerDevice.TouchPad
                onWheel: event => shelf.scrollTo(shelf.contentX - (event.angleDelta.x || event.angleDelta.y) * 0.8)
            }

            function scrollTo(x) { contentX = Math.max(0, Math.min(x, contentWidth - width)) }
            onWidthChanged: scrollTo(contentX)
            onContentWidthChanged: scrollTo(contentX)

            Grid {
                id: items

                rows: 2
                flow: Grid.TopToBottom
                spacing: 26

                Repeater {
                    model: widget.drawer.items

                    Pressable {
                        id: item

                        required property var entry

                        width: 70
                        height: 70
                        enabled: widget.isOnGrid // on offer, a click is for the drawer
                        text: "Remove " + entry.title + " from drawer"
                        Accessible.ignored: !enabled
                        onClicked: widget.drawer.removeItem(entry.appId)
                        Keys.onDeletePressed: clicked() // or the key would take the whole drawer off the grid
                        onVisualFocusChanged: if (visualFocus) shelf.scrollTo(x - width)
                        onHoveredChanged: if (hovered || widget.pointed === item) widget.pointed = hovered ? item : null

                        contentItem: ApplicationFace { entry: item.entry }

                        Picture { z: 1; width: 24; height: 24; name: "delete_icon_hover"; visible: item.hovered || item.visualFocus }
                    }
                }
            }
        }

        Handle {
            visible: widget.isOnGrid && (widget.drawer.column === 1 || widget.drawer.column === 2)
            text: "Open drawer to the left"
            onClicked: widget.drawer.toggleRightExpansion()
        }
        Handle {
            anchors.right: parent.right
            visible: !widget.isOnGrid || widget.drawer.column <= 1
            enabled: widget.isOnGrid
            opacity: enabled ? 1 : 0.5
            text: "Open drawer to the right"
            Accessible.ignored: !enabled
            onClicked: widget.drawer.toggleLeftExpansion()
        }

        DropTarget {
            enabled: widget.isOnGrid
            accepts: token => widget.editor.drawerAccepts(token)
            onEntered: widget.drawer.isDrawerHovered = true
            onExited: widget.editor.dropExited()
            onDropped: token => widget.editor.dropOnDrawer(token)
        }
    }
}
