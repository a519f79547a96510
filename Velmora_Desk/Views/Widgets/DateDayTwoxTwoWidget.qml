import QtQuick

WidgetPlate {
    TodayText { y: 30; pattern: "MMMM"; size: 26; color: "#DADADA" }
    TodayText { y: 63; pattern: "ddd"; size: 18; color: Colors.widgetTitleOrange }
    TodayText { y: 93; pattern: "dd"; size: 100; font.bold: false }
}
