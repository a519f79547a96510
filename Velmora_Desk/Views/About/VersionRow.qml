import QtQuick

// One part of the product and its version, below a line.
Item {
    id: row

    property string tag
    property string title
    property string value

    width: parent.width
    height: 50

    Rectangle { width: parent.width; height: Metrics.line; opacity: 0.08 }
    Label {
        id: badge
        anchors.verticalCenter: parent.verticalCenter
        leftPadding: 6
        rightPadding: 6
        topPadding: 4
        bottomPadding: 2
        text: row.tag
        size: 8
        background: Rectangle { radius: 4; opacity: 0.15 }
    }
    Label {
        id: name
        anchors { left: badge.right; leftMargin: Metrics.spacing; verticalCenter: parent.verticalCenter }
        text: row.title
    }
    Label {
        anchors { left: name.right; leftMargin: Metrics.spacing; right: parent.right; verticalCenter: parent.verticalCenter }
        horizontalAlignment: Text.AlignRight
        elide: Text.ElideRight
        text: row.value
        size: 13
    }
}
