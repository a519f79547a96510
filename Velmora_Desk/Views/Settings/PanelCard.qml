// A card that a click anywhere on it opens and closes.
SectionCard {
    signal flipped

    width: parent.width
    titleSize: 24
    toggleLabelSize: 20
    onHeaderClicked: flipped()
    onClicked: if (isExpandable) flipped()
}
