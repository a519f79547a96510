#pragma once

#include "Models/Record.h"

struct DeviceDetails {
    QString deviceId;
    QString deviceName;
    QString appVersion; // of the device's application
    bool operator==(const DeviceDetails &) const = default;
    RECORD(DeviceDetails, deviceId, deviceName, appVersion)
};

// "DeviceData": who the device is and what it holds. Only from the device.
struct DeviceDataModel {
    QString method;
    QString dataType;
    bool dataAvailable = false; // the device holds user data of its own
    bool dataSyncDone = false;  // and that data is in step with a computer
    DeviceDetails deviceDetails;
    bool operator==(const DeviceDataModel &) const = default;
    RECORD(DeviceDataModel, method, dataType, dataAvailable, dataSyncDone, deviceDetails)
};
