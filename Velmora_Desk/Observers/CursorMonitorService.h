#pragma once

#include "Base/Clock.h"
#include "Hub/DataCentralManager.h"
#include "Platform/Input/PointerWatcher.h"

// Tells the device that the pointer is in use: once in every second in which it moved. Main thread only.
class CursorMonitorService {
public:
    CursorMonitorService(DataCentralManager &hub, Clock &clock, Queue &main, PointerWatcher &pointer);

    void start();
    void stop();

private:
    void reportAtTheFullSecond();

    DataCentralManager &hub;
    Clock &clock;
    Queue &main;
    PointerWatcher &pointer;
    Clock::Duration startTime{0};
    Subscription moves;
    Timer report;
};
