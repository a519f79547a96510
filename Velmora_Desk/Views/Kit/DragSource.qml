import QtQuick

// Lets its parent be dragged to a `DropTarget`, which gets `token`. Escape calls a drag off. See `Dragging.ended`.
Item {
    id: origin

    property string token
    property Item preview: parent // what follows the pointer
    readonly property bool isDragged: Dragging.source === origin

    // `grabbed` is where the pointer took it.
    signal started(point grabbed)

    anchors.fill: parent
    Component.onDestruction: if (isDragged) Dragging.end()

    DragHandler {
        id: hand

        readonly property point place: centroid.scenePosition
        property point lastPlace

        parent: origin.parent // so that the item itself still gets its clicks
        target: null
        enabled: origin.enabled
        dragThreshold: 5
        grabPermissions: PointerHandler.CanTakeOverFromAnything | PointerHandler.ApprovesCancellation
        onPlaceChanged: {
            if (active && origin.isDragged) {
                lastPlace = place
                Dragging.moveTo(place)
            }
        }
        onActiveChanged: {
            if (!active)
                return
            lastPlace = place
            Dragging.begin(origin)
            origin.started(centroid.pressPosition)
            Dragging.moveTo(place)
        }
        onGrabChanged: transition => {
            if (origin.isDragged && transition === PointerDevice.UngrabExclusive)
                Dragging.end(lastPlace)
            else if (origin.isDragged && transition === PointerDevice.CancelGrabExclusive)
                Dragging.end()
        }
    }

    Loader {
        active: origin.isDragged && Modals.overlay
        sourceComponent: Item {
            Shortcut { sequence: "Escape"; onActivated: Dragging.end() }
            ShaderEffectSource {
                readonly property point pointer: parent?.mapFromItem(null, hand.lastPlace) ?? Qt.point(0, 0)

                parent: Modals.overlay
                x: pointer.x - hand.centroid.pressPosition.x * width / origin.width
                y: pointer.y - hand.centroid.pressPosition.y * height / origin.height
                z: 1
                width: origin.preview.width
                height: origin.preview.height
                sourceItem: origin.preview
                live: false
                opacity: 0.85
            }
        }
    }
}
