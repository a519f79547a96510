#pragma once

#include "Models/Record.h"

// A computer that the device is paired with over Bluetooth.
struct AvailablePC {
    qint64 bleNo = 0; // where the device keeps the pairing
    bool isConnected = false;
    bool isForgot = false; // the user wants it forgotten
    QString macAddress;
    std::optional<QString> name;
    RECORD(AvailablePC, bleNo, isConnected, isForgot, macAddress, name)
};

struct MultiSwitchData {
    QList<AvailablePC> availablePcs;
    RECORD(MultiSwitchData, availablePcs)
};

// "MultiSwitchData": the computers to switch between, in both directions; only the first list counts. Sent with plain
// slashes.
struct MultiSwitchDataModel {
    QString dataType;
    QString method;
    QList<MultiSwitchData> multiSwitchData;
    RECORD(MultiSwitchDataModel, dataType, method, multiSwitchData)
};
