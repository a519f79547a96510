import QtQuick

// Draws a widget: `entry.face` names the file that does it. An application fills this item; the others have their size.
Item {
    id: face

    required property var entry
    property var editor // a GridEditor, for the drawer
    property bool isOnGrid: false
    readonly property bool hidesCross: loader.item?.hidesCross ?? false // where it would look like a button of the widget itself

    onEntryChanged: loader.show()
    Component.onCompleted: loader.show()

    Loader {
        id: loader

        property string shown

        function show() {
            if (shown === face.entry.face)
                return item.entry = face.entry
            shown = face.entry.face
            const more = {
                ApplicationFace: { side: Qt.binding(() => Math.min(face.width, face.height)) },
                DrawerTwoxTwoWidget: { editor: Qt.binding(() => face.editor), isOnGrid: Qt.binding(() => face.isOnGrid) }
            }
            setSource(shown + ".qml", Object.assign({ entry: face.entry }, more[shown]))
        }

        anchors.centerIn: parent
    }
}
