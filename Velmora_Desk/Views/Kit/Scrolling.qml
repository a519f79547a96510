pragma Singleton
import QtQuick

QtObject {
    // Scrolls every view around the item until it is seen; its top, if not all of it.
    function reveal(item) {
        for (let view = item.parent; view; view = view.parent) {
            if (view instanceof Flickable) {
                const top = item.mapToItem(view.contentItem, 0, 0).y
                view.contentY = Math.min(top, Math.max(view.contentY, top + item.height - view.height))
            }
        }
    }
}
