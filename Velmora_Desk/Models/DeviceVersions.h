#pragma once

#include "Models/Record.h"

// What runs on the device, for one user.
struct DeviceVersionEntry {
    QString androidFirmwareVersion;
    QString androidVersion; // of the device's application
    QString mouseVersion;   // of the mouse firmware
    qint64 userId = 0;      // below 1: the default user
    std::optional<QString> androidFirmwareName;
    RECORD(DeviceVersionEntry, androidFirmwareVersion, androidVersion, mouseVersion, userId, androidFirmwareName)
};

// "DeviceVersionData". Only from the device.
struct DeviceVersionDataModel {
    QString method;
    QString dataType;
    QList<DeviceVersionEntry> deviceVersionData;
    RECORD(DeviceVersionDataModel, method, dataType, deviceVersionData)
};
