import QtQuick

// Takes what a `DragSource` gives, anywhere on its parent. Of targets within each other the innermost gets it.
Item {
    id: target

    property var accepts: token => true
    readonly property bool isTargeted: Dragging.target === target

    // Each `entered` is followed by either `exited` or `dropped`. Places are this item's.
    signal entered(string token)
    signal moved(string token, point place)
    signal exited
    signal dropped(string token, point place)

    anchors.fill: parent
    Component.onCompleted: Dragging.targets.push(target)
    Component.onDestruction: Dragging.targets = Dragging.targets.filter(other => other !== target)
}
