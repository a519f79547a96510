pragma Singleton
import QtQuick

// The colours of every screen. Names with equal values have different roles and stay apart.
QtObject {
    readonly property color accentOrange: "#FF5E3B"
    readonly property color accentOrangeLight: "#FF8B25"
    readonly property color menuHighlightOrange: "#FF6606"
    readonly property color widgetTitleOrange: "#FF6A00"
    readonly property color toggleOnOrange: "#FF6606"
    readonly property color primaryText: "#FFFFFF"
    readonly property color panelBackground: "#090909"
    readonly property color cardBackground: "#1E1E1E"
    readonly property color mutedGray: "#666666"
    readonly property color popupBackground: "#1E1E1E"
    readonly property color micPanelGray: "#2D2D2D"
    readonly property color soundPanelGray: "#2A2A2A"
    readonly property color darkText: "#1E1E1E"
    readonly property color deepOrangeText: "#8E220A"
    readonly property color sleepModeText: "#631808"
    readonly property color borderGray: "#333333"
    readonly property color surfaceGray: "#2E2E2E"
    readonly property color dialogGray: "#504F4F"
    readonly property color dialogAccentOrange: "#FF5D3B"
    readonly property color lightText: "#EAEAEA"
    readonly property color syncBlue: "#0066FF"
    readonly property color placeholderText: "#73D9D9D9"
    readonly property color secondaryText: "#999999"
    readonly property color chipBorderGray: "#333333"
    readonly property color tertiaryText: "#666666"
    readonly property color captionText: "#999999"
    readonly property color closeRed: "#EA2E00"
    readonly property color permissionCard: "#FF9A00"
}
