import QtQuick

FocusScope {
    id: home

    required property var screen
    // The smaller board is for the smaller window.
    readonly property bool isSmall: height < 700

    component Tile: HoverableImage {
        property size large
        property size small

        width: (home.isSmall ? small : large).width
        height: (home.isSmall ? small : large).height
    }

    component TileColumn: Column {
        height: parent.height
        spacing: home.gap(height, children, "height")
    }

    // Spreads the items over this much room.
    function gap(room, items, side) {
        return Array.from(items).reduce((left, item) => left - item[side], room) / (items.length - 1)
    }

    Rectangle {
        anchors.centerIn: parent
        width: home.isSmall ? 905 : 965
        height: home.isSmall ? 618 : 700
        radius: 10
        color: "transparent"
        border { color: Colors.cardBackground; width: 1.8 }
        enabled: !home.screen.showCommingSoonDialogue
        layer { enabled: home.screen.showCommingSoonDialogue; effect: Blur {} }

        Row {
            anchors { fill: parent; margins: home.isSmall ? 22 : 20 }
            spacing: home.gap(width, children, "width")

            TileColumn {
                Tile {
                    large: "330x320"
                    small: "309x283"
                    imageName: "home_default"
                    text: "Home Screen"
                    hint: "Customise Wallpaper, Apps & Widgets"
                    onClicked: home.screen.open("Personalize")
                }
                Row {
                    width: gestures.width
                    spacing: home.gap(width, children, "width")

                    Tile {
                        large: "150x130"
                        small: "141x115"
                        imageName: "mic_default"
                        text: "MIC"
                        hint: "Settings"
                        onClicked: home.screen.open("InputMic")
                    }
                    Tile {
                        large: "150x130"
                        small: "141x115"
                        imageName: "game_default"
                        text: "Game"
                        hint: "Mode"
                        onClicked: home.screen.open("Nav Swipe Game")
                    }
                }
                Tile {
                    id: gestures
                    large: "330x160"
                    small: "309x141"
                    imageName: "gesture_default"
                    text: "Gestures"
                    hint: "Trackpad Settings"
                    onClicked: home.screen.open("Nav Swipe Gestures")
                }
            }
            TileColumn {
                Tile {
                    large: "305x160"
                    small: "286x141"
                    imageName: "nav_default"
                    text: "Hyper Keys"
                    hint: "Customise Hyper Keys Settings"
                    onClicked: home.screen.open("Nav Swipe Navbar")
                }
                Tile {
                    large: "305x150"
                    small: "286x132"
                    imageName: "keyboard_default"
                    text: "Keyboard"
                    hint: "Customize Keyboard Settings"
                    onClicked: home.screen.open("Inputs")
                }
                Tile {
                    large: "305x310"
                    small: "286x274"
                    imageName: "application_default"
                    text: "Application"
                    hint: "Customize App Shortcuts"
                    onClicked: home.screen.open("Applications")
                }
            }
            TileColumn {
                Tile {
                    large: "230x320"
                    small: "216x283"
                    imageName: "plugin"
                    text: "Plugins"
                    hint: "MarketPlace"
                    onClicked: home.screen.openPlugins()
                }
                Tile {
                    large: "230x320"
                    small: "216x283"
                    imageName: "rapid_task"
                    text: "Rapid Tasks"
                    hint: "Multi Action Shortcuts"
                    onClicked: home.screen.open("Rapid Tasks")
                }
            }
        }
    }

    Rectangle {
        anchors.centerIn: parent
        width: 460
        height: 250
        radius: 20
        color: Colors.accentOrange
        visible: home.screen.showCommingSoonDialogue

        Column {
            anchors { left: parent.left; right: parent.right; verticalCenter: parent.verticalCenter; margins: 23 }
            spacing: 6

            Picture { width: 60; height: 60; name: "cart_icon" }
            Label { text: "Coming Soon!"; size: 34; color: Colors.darkText }
            Label {
                width: parent.width
                text: "Plugins Market is on its way! Soon you'll be able to explore and install more Plugins to enhance your workspace."
                color: Colors.darkText
                wrapMode: Text.Wrap
                lineHeight: 1.2
            }
        }
        PictureButton {
            anchors.right: parent.right
            width: 70
            height: 64
            padding: 5
            picture: "black_close"
            text: "Close"
            onClicked: home.screen.closePlugins()
        }
    }
}
