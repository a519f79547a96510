import QtQuick

// Text that is part of a widget's picture; a screen reader says the widget's name in its place.
Label {
    Accessible.ignored: true
}
