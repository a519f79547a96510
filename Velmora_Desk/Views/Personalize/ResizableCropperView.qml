import QtQuick
import QtQuick.Templates as T
import Velmora

// A picture with a square on it. A drag anywhere, or an arrow key, moves the square; its handle, or Shift with the left
// and right arrows, resizes it.
FocusScope {
    id: view

    required property var cropper
    readonly property rect frame: cropper.imageFrame
    readonly property rect square: cropper.cropRect

    component Gesture: DragHandler {
        signal changed(point translation)

        target: null
        dragThreshold: 10
        onActiveChanged: if (active) view.cropper.beginGesture()
        // In the measures of this item: those of the window may be scaled.
        onCentroidChanged: {
            if (!active)
                return
            const [from, to] = [centroid.scenePressPosition, centroid.scenePosition].map(place => view.mapFromItem(null, place))
            changed(Qt.point(to.x - from.x, to.y - from.y))
        }
    }

    onWidthChanged: cropper.setViewSize(Qt.size(width, height))
    onHeightChanged: cropper.setViewSize(Qt.size(width, height))
    Component.onCompleted: cropper.setViewSize(Qt.size(width, height))
    Accessible.role: Accessible.Dialog
    Accessible.name: "Crop wallpaper"

    Keys.onReturnPressed: event => { if (!event.isAutoRepeat) cropper.saveCrop() }
    Keys.onEnterPressed: event => { if (!event.isAutoRepeat) cropper.saveCrop() }
    Keys.onPressed: event => {
        const step = ({
            [Qt.Key_Left]: Qt.point(-10, 0), [Qt.Key_Right]: Qt.point(10, 0),
            [Qt.Key_Up]: Qt.point(0, -10), [Qt.Key_Down]: Qt.point(0, 10)
        })[event.key]
        if (!step)
            return
        cropper.beginGesture()
        event.modifiers & Qt.ShiftModifier ? cropper.resizeChanged(step) : cropper.moveChanged(step)
    }

    T.Control {
        id: surface
        anchors.fill: parent
        focus: true
        activeFocusOnTab: true
        background: Rectangle { color: "#DB000000" }
        Accessible.role: Accessible.Canvas
        Accessible.name: "Part to keep"
        Accessible.description: "The arrow keys move it, with Shift they resize it"

        Gesture { onChanged: translation => view.cropper.moveChanged(translation) }
    }

    RotatingLoader { anchors.centerIn: parent; visible: view.frame.width === 0 }

    ImageView { x: view.frame.x; y: view.frame.y; width: view.frame.width; height: view.frame.height; image: view.cropper.preview }

    Rectangle {
        x: view.square.x
        y: view.square.y
        width: view.square.width
        height: view.square.height
        visible: width > 0
        color: "transparent"
        border { color: "#FF9500"; width: surface.visualFocus ? 4 : 2 }

        Rectangle {
            anchors { horizontalCenter: parent.right; verticalCenter: parent.bottom }
            width: 22
            height: 22
            radius: 11
            border { color: "#FF9500"; width: 2 }
            Accessible.role: Accessible.Grip
            Accessible.name: "Resize"

            HoverHandler { cursorShape: Qt.SizeFDiagCursor }
            Gesture { dragThreshold: 4; onChanged: translation => view.cropper.resizeChanged(translation) }
        }
    }

    Rectangle {
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom }
        width: 250
        height: 76
        radius: 10
        color: "#33000000"

        Row {
            anchors.centerIn: parent
            spacing: 14

            WhiteButton { isSmall: true; text: "Cancel"; onClicked: view.cropper.cancelCrop() }
            WhiteButton { isSmall: true; text: "Save"; onClicked: view.cropper.saveCrop() }
        }
    }
}
