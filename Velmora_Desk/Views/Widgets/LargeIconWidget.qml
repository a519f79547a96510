import QtQuick

IconWidget {
    iconSize: "55x55"
}
