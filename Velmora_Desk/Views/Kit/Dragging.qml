pragma Singleton
import QtQuick

// The one drag that is under way, from a `DragSource` to a `DropTarget`. It never leaves the window, and nothing that
// another program drags comes in.
QtObject {
    property Item source
    property string token
    property Item target // the target that would get the drop now
    property var targets: []

    // After every drag, dropped or not. Listen here and not at its source, which a drop may have replaced.
    signal ended(string token, bool isDropped)

    function begin(from) {
        source = from
        token = from.token
    }

    function moveTo(scenePlace) {
        const next = innermostAt(scenePlace)
        if (next !== target) {
            target?.exited()
            target = next
            target?.entered(token)
        }
        target?.moved(token, target.mapFromItem(null, scenePlace))
    }

    // Ends the drag at this place of the window; without one, the drag is called off.
    function end(scenePlace) {
        const [last, what] = [target, token]
        source = null
        target = null
        token = ""
        if (last && scenePlace)
            last.dropped(what, last.mapFromItem(null, scenePlace))
        else
            last?.exited()
        ended(what, !!(last && scenePlace))
    }

    function innermostAt(scenePlace) {
        const isUnder = item => item.contains(item.mapFromItem(null, scenePlace))
        const isSeen = item => !item || ((!item.clip || isUnder(item)) && isSeen(item.parent))
        const area = item => item.width * item.height
        return targets.filter(item => item.visible && item.enabled && isUnder(item) && isSeen(item) && item.accepts(token))
                      .reduce((inner, item) => inner && area(inner) < area(item) ? inner : item, null)
    }
}
