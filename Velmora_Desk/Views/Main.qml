import QtQuick

// All that is in the window: the screens once the desktop lets the program work, and until then what is missing.
Rectangle {
    id: root

    required property var navigation
    required property var permissions
    required property var updates
    required property size designSize

    color: Colors.accentOrange

    Item {
        width: root.designSize.width
        height: root.designSize.height
        scale: Math.min(root.width / width, root.height / height)
        transformOrigin: Item.TopLeft

        // Nothing is read before it is needed: the window's first picture waits for none of it.
        Loader {
            readonly property string wanted: !root.permissions.hasCompletedInitialCheck ? ""
                : root.permissions.hasEnoughInput && root.permissions.hasAutomation ? "ScreenStack" : "PermissionsView"

            function show() {
                if (wanted === "ScreenStack")
                    setSource("qrc:/Velmora/ScreenStack.qml", { navigation: root.navigation, updates: root.updates })
                else if (wanted)
                    setSource("qrc:/Velmora/PermissionsView.qml", { permissions: root.permissions })
            }

            anchors.fill: parent
            focus: true
            onWantedChanged: show()
            Component.onCompleted: show()
        }
    }
}
