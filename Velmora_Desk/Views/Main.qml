import QtQuick

// All that is in the window: the screens once the desktop lets the program work, and until then what is missing.
Rectangle {
    id: root

    required property var navigation
    required property var permissions
    required property size designSize
    required property bool isFourteenInchDisplay

    color: Colors.accentOrange

    Item {
        width: root.designSize.width
        height: root.designSize.height
        scale: Math.min(root.width / width, root.height / height)
        transformOrigin: Item.TopLeft

        Loader {
            anchors.fill: parent
            active: root.permissions.hasCompletedInitialCheck
            sourceComponent: root.permissions.hasAccessibility && root.permissions.hasAutomation ? screens : missing
        }
    }

    Component {
        id: screens
        ScreenStack { navigation: root.navigation }
    }
    Component {
        id: missing
        PermissionsView { permissions: root.permissions }
    }
}
