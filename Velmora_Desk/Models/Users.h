#pragma once

#include "Models/Record.h"

// A computer and device that a profile has been used with.
struct UserDeviceModel {
    QString pcType; // "mac"
    QString pcName;
    QString connectivityType; // "usb" or "ble"
    QString deviceID;
    QString deviceName;
    RECORD(UserDeviceModel, pcType, pcName, connectivityType, deviceID, deviceName)
};

// A profile. Without an id it is not stored yet.
struct UserModel {
    std::optional<qint64> id;
    QString name;
    bool isDefaultUser = false;
    QList<UserDeviceModel> deviceList;
    RECORD(UserModel, id, name, isDefaultUser, deviceList)
};

// The profile to begin with: the first default one, or else the first.
inline std::optional<UserModel> defaultUserOf(const QList<UserModel> &users) {
    for (const UserModel &user : users)
        if (user.isDefaultUser)
            return user;
    return users.isEmpty() ? std::nullopt : std::optional(users[0]);
}

// "UserData": all profiles, in both directions.
struct UserBTModel {
    QString method;
    QString dataType;
    QList<UserModel> users;
    RECORD(UserBTModel, method, dataType, users)
};

// "CreateUserData": a new profile is being made.
struct CreateUserModel {
    QString method;
    QString dataType;
    bool isNewUserData = false;
    RECORD(CreateUserModel, method, dataType, isNewUserData)
};

// "DeviceResetData": the device is to erase all profiles and whatever belongs to them.
struct DeviceResetModel {
    QString method;
    QString dataType;
    bool deviceResetData = false;
    RECORD(DeviceResetModel, method, dataType, deviceResetData)
};
