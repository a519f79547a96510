pragma Singleton
import QtQuick

// The one place that names the font of the screens.
QtObject {
    readonly property string family: regular.name

    readonly property FontLoader regular: FontLoader { source: "qrc:/fonts/Oxanium-Regular.ttf" }
    readonly property FontLoader bold: FontLoader { source: "qrc:/fonts/Oxanium-Bold.ttf" }
}
