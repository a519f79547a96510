import QtQuick

// A picture that leads somewhere.
Pressable {
    id: tile

    property alias imageName: picture.name
    property alias hint: hint.text

    radius: 26
    Accessible.description: hint.text

    background: Rectangle {
        radius: 26
        gradient: Gradient {
            GradientStop { position: 0; color: Colors.surfaceGray }
            GradientStop { position: 1; color: Colors.panelBackground }
        }
    }
    contentItem: Item {
        Picture {
            id: picture
            anchors.fill: parent
        }

        Rectangle {
            anchors.bottom: parent.bottom
            width: parent.width
            height: parent.height * 0.3
            radius: 26
            gradient: Gradient {
                GradientStop { position: 0; color: "transparent" }
                GradientStop { position: 0.5; color: "#80000000" }
                GradientStop { position: 1; color: "black" }
            }
        }

        Row {
            x: 16
            anchors { bottom: parent.bottom; bottomMargin: 14 }
            spacing: 6

            Picture {
                anchors.verticalCenter: parent.verticalCenter
                width: 23
                height: 23
                name: "home_arrow"
            }
            Column {
                spacing: 3

                Label { text: tile.text; size: 20 }
                Label { id: hint; size: 11 }
            }
        }

        Rectangle {
            anchors.fill: parent
            radius: 26
            color: "transparent"
            border { color: tile.hovered ? Colors.dialogAccentOrange : Colors.cardBackground; width: 2 }
        }
    }
}
