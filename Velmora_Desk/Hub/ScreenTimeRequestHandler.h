#pragma once

#include "Hub/DataCentralManager.h"
#include "Persistence/ScreenTimeDBManager.h"

// Tells the device, when it asks, for how long this computer was in use.
class ScreenTimeRequestHandler {
public:
    ScreenTimeRequestHandler(DataCentralManager &hub, ScreenTimeDBManager &table);

private:
    void handleRequest(const Message &message);
    QList<ScreenTimeResponseItem> answer(const ScreenTimeRequestItem &question);

    DataCentralManager &hub;
    ScreenTimeDBManager &table;
};
