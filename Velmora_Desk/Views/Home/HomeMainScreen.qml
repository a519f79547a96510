import QtQuick

FocusScope {
    id: home

    required property var screen

    component Tile: HoverableImage {
        property size large
        property size small

        width: Metrics.pick(small, large).width
        height: Metrics.pick(small, large).height
    }

    component TileColumn: Column {
        height: parent.height
        spacing: home.gap(height, children, "height")
    }

    // Spreads the items over this much room.
    function gap(room, items, side) {
        return Math.floor(Array.from(items).reduce((left, item) => left - item[side], room) / (items.length - 1))
    }

    Rectangle {
        anchors.centerIn: parent
        width: Metrics.pick(905, 965)
        height: Metrics.pick(618, 700)
        radius: 10
        color: "transparent"
        border { color: Colors.cardBackground; width: 1.8 }

        Row {
            anchors { fill: parent; margins: Metrics.pick(22, 20) }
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

    Modal {
        shown: home.screen.showCommingSoonDialogue
        onDismissed: home.screen.closePlugins()

        DialogCard {
            height: 250
            icon: "cart_icon"
            iconSize: 60
            closePicture: "black_close"
            textColor: Colors.darkText
            title: "Coming Soon!"
            titleSize: 34
            message: "Plugins Market is on its way! Soon you'll be able to explore and install more Plugins to enhance your workspace."
            messageSize: 14
            onClosed: home.screen.closePlugins()
        }
    }
}
