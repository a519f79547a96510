// A `RotatingLoader` that is small and white.
RotatingLoader {
    name: "white_loader"
    width: 16
    height: 16
}
