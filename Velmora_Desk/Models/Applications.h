#pragma once

#include "Models/Record.h"

// A reference to a ShortcutData: of an application's own list ("shortcut") or of the user's macros ("macros").
struct ShortcutType {
    qint64 id = 0;
    QString type;
    RECORD(ShortcutType, id, type)
    bool operator==(const ShortcutType &) const = default;
};

// An application that the program knows. Its id is the `applicationId` or `appId` of everything that refers to it.
struct ApplicationData {
    qint64 id = 0;
    QString name;
    QString iconName;
    QString iconPath;
    QList<ShortcutType> shortCuts;
    RECORD(ApplicationData, id, name, iconName, iconPath, shortCuts)
};

// The catalogue of applications that the program supports out of the box.
struct ApplicationDataModel {
    QList<ApplicationData> applications;
    RECORD(ApplicationDataModel, applications)
};

// An application outside the catalogue whose id is the same on every computer.
struct OtherApplicationFixedIdEntry {
    QString name;
    qint64 id = 0;
    RECORD(OtherApplicationFixedIdEntry, name, id)
};

// An application that a user has set up.
struct ApplicationDB {
    std::optional<qint64> id; // of its row; none until it is stored
    bool isAvailable = false; // installed on this computer
    qint64 applicationId = 0;
    QList<ShortcutType> shortCuts;
    bool pinToDrawer = false; // of the device
    RECORD(ApplicationDB, OR_NULL(id), isAvailable, applicationId, shortCuts, OR_DEFAULT(pinToDrawer))
};

struct ApplicationDBModel {
    qint64 userId = 0;
    QList<ApplicationDB> applications;
    RECORD(ApplicationDBModel, userId, applications)
};

// "ApplicationData": the applications that users have set up, in both directions.
struct ApplicationBTModel {
    QString method;
    QString dataType;
    QList<ApplicationDBModel> applicationDBModel;
    RECORD(ApplicationBTModel, method, dataType, applicationDBModel)
};

// The applications that a user has added beyond the catalogue.
struct SystemAppData {
    qint64 userId = 0;
    QList<ApplicationData> systemAppDetails;
    RECORD(SystemAppData, userId, systemAppDetails)
};

// "SystemAppData", in both directions.
struct SystemAppModel {
    QString method;
    QString dataType;
    QList<SystemAppData> systemAppData;
    RECORD(SystemAppModel, method, dataType, systemAppData)
};

struct ApplicationCurrentData {
    qint64 userId = 0;        // 0: nobody
    qint64 applicationId = 0; // 0: not one that the program knows
    QString applicationName;
    bool openShortcut = false;
    bool openKeyboard = false; // the focus takes text
    RECORD(ApplicationCurrentData, userId, applicationId, applicationName, openShortcut, openKeyboard)
};

// "ApplicationCurrentData": to the device, the application that has the focus ("trigger"); from it, one to open
// ("open").
struct CurrentApplicationDataModel {
    QString method;
    QString dataType;
    QList<ApplicationCurrentData> applicationCurrentData;
    RECORD(CurrentApplicationDataModel, method, dataType, applicationCurrentData)
};
