import QtQuick

WidgetPlate {
    isDisc: true

    TodayText { y: 14; pattern: "ddd"; size: 12; color: Colors.widgetTitleOrange }
    TodayText { y: 31; pattern: "dd"; size: 35 }
}
