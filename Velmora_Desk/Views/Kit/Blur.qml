import Qt5Compat.GraphicalEffects

// What lies behind a dialog: `layer { enabled: isCovered; effect: Blur {} }` in any item.
FastBlur {
    radius: 40
    transparentBorder: true
}
