import QtQuick

WidgetPlate {
    isDisc: true

    WidgetText { anchors { centerIn: parent; verticalCenterOffset: 3 } text: "0"; size: 35 }
}
