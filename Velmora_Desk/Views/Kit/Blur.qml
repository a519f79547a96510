import Qt5Compat.GraphicalEffects

// What lies behind a `Modal`.
FastBlur {
    radius: 40
}
