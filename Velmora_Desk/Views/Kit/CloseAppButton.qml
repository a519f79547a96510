// Closes a dialog or a card.
PictureButton {
    width: 70
    height: 64
    padding: 5
    picture: "close_app"
    text: "Close"
}
