pragma Singleton
import QtQuick
import Velmora

// The one place that names the font of the screens.
QtObject {
    readonly property string family: ScreenFont.family
}
