import QtQuick

// The background of each part of the main window.
Rectangle {
    radius: 10
    color: Colors.panelBackground
    border { color: Colors.cardBackground; width: 1.8 }
}
