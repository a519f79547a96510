#pragma once

#include "Models/Record.h"

// A keyboard shortcut of an application, or a macro of the user: a button on the device, a key combination here.
struct ShortcutData {
    qint64 id = 0; // 0: a macro that is not stored yet
    QString name;
    QString type; // "shortcut" or "macros"
    QString iconName;
    QString iconPath;
    QString windows; // as shown: key names joined with " + "
    QString mac;     // as pressed: virtual key codes joined with "+"
    RECORD(ShortcutData, id, name, type, iconName, iconPath, windows, mac)

    // The same button, whatever it is called by now.
    bool operator==(const ShortcutData &other) const { return id == other.id && type == other.type; }
};

// The shortcuts of one application, or all macros.
struct ShortcutDataModel {
    QList<ShortcutData> shortcuts;
    RECORD(ShortcutDataModel, shortcuts)
};

// "MacrosData": all macros, in both directions.
struct ShortcutBTModel {
    QString method;
    QString dataType;
    ShortcutDataModel shortcutDataModel;
    RECORD(ShortcutBTModel, method, dataType, shortcutDataModel)
};

// A macro that a user has attached to an application.
struct UserAppMacroModel {
    qint64 id = 0;
    qint64 keyCode = 0; // the id of the macro
    QString type;
    qint64 applicationId = 0;
    qint64 userId = 0;
    RECORD(UserAppMacroModel, id, keyCode, type, applicationId, userId)
};

// "UserAppMacroData": all attachments, in both directions.
struct UserAppMacroSyncModel {
    QString method;
    QString dataType;
    QList<UserAppMacroModel> userAppMacroModel;
    RECORD(UserAppMacroSyncModel, method, dataType, userAppMacroModel)
};

struct AppShortcutData {
    qint64 userId = 0;
    bool isEnabled = false;
    RECORD(AppShortcutData, userId, isEnabled)
};

// "AppShortcutData", to the device: whether it shows application shortcuts at all.
struct AppShortcutBTModel {
    QString method;
    QString dataType;
    QList<AppShortcutData> appShortcutData;
    RECORD(AppShortcutBTModel, method, dataType, appShortcutData)
};

struct ShortcutEnableData {
    qint64 userId = 0;
    qint64 appId = 0;
    QString appName;
    bool isEnabled = false;
    RECORD(ShortcutEnableData, userId, appId, appName, isEnabled)
};

// "AppShortcutEnableData": whether it shows those of an application, in both directions.
struct ShortcutEnableBTModel {
    QString method;
    QString dataType;
    QList<ShortcutEnableData> appShortcutEnableData;
    RECORD(ShortcutEnableBTModel, method, dataType, appShortcutEnableData)
};
