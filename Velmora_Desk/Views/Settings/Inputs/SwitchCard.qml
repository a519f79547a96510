ToggleCard {
    width: parent.width
    titleSize: 22
    subtitleSize: 12.2
}
