import QtQuick
import Velmora

// A component by itself: in its own size, or, when it has none, as large as the window.
ModalHost {
    id: stage

    required property string component
    required property var properties

    Rectangle { anchors.fill: parent; color: "#1E1E1E" }

    Loader {
        anchors.centerIn: parent
        width: item && item.implicitWidth ? item.implicitWidth : parent.width
        height: item && item.implicitHeight ? item.implicitHeight : parent.height
        Component.onCompleted: setSource(stage.component, stage.properties)
    }
}
