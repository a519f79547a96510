#pragma once

#include "Hub/DataCentralManager.h"
#include "Persistence/ScreenTimeDBManager.h"

// Answers the device's "ScreenTimeRequest".
class ScreenTimeRequestHandler {
public:
    ScreenTimeRequestHandler(DataCentralManager &hub, ScreenTimeDBManager &table);

private:
    void handleRequest(const Message &message);
    Rows<ScreenTimeResponseItem> dayReports(const QStringList &dates);
    Rows<ScreenTimeResponseItem> answer(const ScreenTimeRequestItem &question);

    DataCentralManager &hub;
    ScreenTimeDBManager &table;
};
