import QtQuick

WidgetPlate {
    component ClipboardCategoryItem: Column {
        id: category

        property string iconName
        property string label
        property color from
        property color to

        width: 56
        spacing: 10

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 40
            height: 40
            radius: 5
            gradient: Gradient {
                GradientStop { position: 0; color: category.from }
                GradientStop { position: 1; color: category.to }
            }
            Picture { anchors.centerIn: parent; width: 30; height: 30; name: category.iconName }
        }
        WidgetText { anchors.horizontalCenter: parent.horizontalCenter; text: category.label; size: 16; opacity: 0.8 }
        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 28
            height: 28
            radius: 14
            color: "#4D000000"
            WidgetText { anchors { centerIn: parent; verticalCenterOffset: 1 } text: "6"; size: 12; font.bold: true }
        }
    }

    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 30
        spacing: 6

        Picture { width: 18; height: 18; name: "ic_clipboard" }
        WidgetText { text: "CLIPBOARD"; size: 22 }
    }

    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 77
        spacing: 4

        ClipboardCategoryItem { iconName: "ic_file"; label: "Text"; from: "#7B7FE0"; to: "#5A5EC8" }
        FadingLine { y: 17; height: 70 }
        ClipboardCategoryItem { iconName: "ic_image"; label: "Image"; from: "#E8508A"; to: "#C8306A" }
        FadingLine { y: 17; height: 70 }
        ClipboardCategoryItem { iconName: "ic_link"; label: "Link"; from: "#F5A623"; to: "#D4820A" }
    }
}
