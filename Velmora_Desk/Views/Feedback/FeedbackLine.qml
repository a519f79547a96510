import QtQuick

// One line to type in a `FeedbackField`.
TextBox {
    anchors.fill: parent
    leftPadding: 0
    size: 14.5
    outlineWidth: 0
}
