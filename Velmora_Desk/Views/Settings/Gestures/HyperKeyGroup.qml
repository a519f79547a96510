import QtQuick

// Actions for the hyper keys that belong together. It has an outline while the chosen one is among them.
Rectangle {
    id: group

    required property GestureCard family
    property string title
    property var actions
    property string hiddenAction // belongs here, but only the device can choose it
    property bool isExpanded
    signal flipped
    readonly property bool hasChoice: actions.map(action => action.column).concat(hiddenAction)
                                             .some(column => family.settings[column] === 1)

    width: parent.width
    height: isExpanded ? list.y + list.height : header.height
    radius: 22
    color: Colors.panelBackground
    border { color: hasChoice ? Colors.accentOrange : "transparent"; width: 1.8 }
    clip: true
    onHeightChanged: if (isExpanded) Scrolling.reveal(this)
    Behavior on height { NumberAnimation { id: growth; duration: Metrics.animation; easing.type: Easing.InOutQuad } }

    Pressable {
        id: header
        width: parent.width
        height: 60
        radius: group.radius
        text: group.title
        onClicked: group.flipped()

        Label { x: 26; anchors.verticalCenter: parent.verticalCenter; text: group.title; size: 20 }
        Picture {
            anchors { right: parent.right; rightMargin: 22; verticalCenter: parent.verticalCenter }
            width: 22
            height: 22
            name: group.isExpanded ? "up_arrow" : "down_arrow"
        }
    }
    OptionWell {
        id: list
        y: header.height - 10
        visible: group.isExpanded || growth.running
        color: "transparent"
        maxHeight: 368

        Repeater {
            model: group.actions

            GestureOption {
                required property var modelData

                family: group.family
                column: modelData.column
                title: modelData.title
                subtitle: modelData.subtitle
            }
        }
    }
}
