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
        width: root.width / scale
        height: root.height / scale
        scale: Math.min(root.width / root.designSize.width, root.height / root.designSize.height)
        transformOrigin: Item.TopLeft

        // Nothing is read before it is needed: the window's first picture waits for none of it.
        Loader {
            readonly property string wanted: !root.permissions.hasCompletedInitialCheck ? ""
                : root.permissions.hasEnoughInput && root.permissions.hasAutomation ? "ScreenStack" : "PermissionsView"

            anchors.fill: parent
            focus: true
            onWantedChanged: Qt.callLater(show) // when this is in the window, which has a keyboard to give

            function show() {
                if (wanted === "ScreenStack")
                    setSource("qrc:/Velmora/ScreenStack.qml", { navigation: root.navigation, updates: root.updates })
                else
                    setSource("qrc:/Velmora/PermissionsView.qml", { permissions: root.permissions })
            }
        }
    }
}
