#pragma once

#include "Models/Record.h"

// An application on an item of the home grid, or the rapid task of a "rapidWidget".
struct AppShortcutModel {
    std::optional<qint64> id;
    std::optional<qint64> layoutForeignKey; // the item's id
    qint64 position = 0;                    // its place on the item, ascending
    qint64 appId = 0;
    RECORD(AppShortcutModel, id, layoutForeignKey, position, appId)
};

// An item of the device's home grid of 4 × 4 cells, which are numbered 1 to 16, row by row.
struct PersonalizeLayoutModel {
    std::optional<qint64> id;
    std::optional<qint64> userId;
    QList<qint64> layoutId; // the cells that it covers
    QString widgetType;     // "widget", "appWidget" or "rapidWidget"
    QString widgetSize;     // "1x1", "1x2", "2x2" or "2x4"
    QString widgetName;     // of the built-in widget, the application or the rapid task
    QList<AppShortcutModel> applications;
    RECORD(PersonalizeLayoutModel, id, userId, layoutId, widgetType, widgetSize, widgetName, applications)
};

// What a user has made of the device's home screen.
struct PersonalizeDataModel {
    std::optional<qint64> id;
    qint64 userId = 0;
    QString bgImage;
    QString font;
    QList<PersonalizeLayoutModel> layouts;
    RECORD(PersonalizeDataModel, id, userId, bgImage, font, layouts)
};

// "PersonalizeData": the home screens of all users, in both directions.
struct PersonalizeSyncDataModel {
    QString method;
    QString dataType;
    QList<PersonalizeDataModel> personalizeModel;
    RECORD(PersonalizeSyncDataModel, method, dataType, personalizeModel)
};

struct AppDrawerCommand {
    bool isExpanded = false;
    bool isLeftBar = true;
    bool isRightBar = true;
    RECORD(AppDrawerCommand, isExpanded, isLeftBar, isRightBar)
};

// Opens or closes the drawer of applications on the device. It has no `dataType`.
struct AppDrawerDetails {
    QString method = "appDrawerDetails";
    AppDrawerCommand command;
    RECORD(AppDrawerDetails, method, command)
};
