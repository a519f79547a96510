import QtQuick

// What the parts of the main window stand on.
Rectangle {
    radius: 10
    color: Colors.panelBackground
    border { color: Colors.cardBackground; width: 1.8 }
}
