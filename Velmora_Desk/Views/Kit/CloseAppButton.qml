// Closes a dialog or a card.
PictureButton {
    width: 70
    height: 64
    padding: 5
    radius: 24
    ringGap: -7 // clear of the card's corner
    picture: "close_app"
    text: "Close"
}
