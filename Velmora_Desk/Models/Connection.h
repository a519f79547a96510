#pragma once

#include "Models/Record.h"

struct PcDetails {
    QString pcId;
    QString pcType; // "mac"
    QString pcName;
    bool dataAvailable = false; // this computer holds data for the device
    bool operator==(const PcDetails &) const = default;
    RECORD(PcDetails, pcId, pcType, pcName, dataAvailable)
};

struct ConnectedDetails {
    bool isConnected = false;
    PcDetails pcDetails;
    bool operator==(const ConnectedDetails &) const = default;
    RECORD(ConnectedDetails, isConnected, pcDetails)
};

// "ConnectedData": which computer the device is attached to. Only to the device, as are the two notices below.
struct ConnectedDataModel {
    QString method;
    QString dataType;
    ConnectedDetails connectedDetails;
    bool operator==(const ConnectedDataModel &) const = default;
    RECORD(ConnectedDataModel, method, dataType, connectedDetails)
};

// "UsbConnectedData"
struct UsbConnectionData {
    QString method;
    QString dataType;
    bool connectionStatus = false;
    RECORD(UsbConnectionData, method, dataType, connectionStatus)
};

// "BluetoothConnectedData"
struct BluetoothConnectionData {
    QString method;
    QString dataType;
    bool bluetoothConnectedData = false;
    RECORD(BluetoothConnectionData, method, dataType, bluetoothConnectedData)
};
