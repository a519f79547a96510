#pragma once

#include "Platform/Network/Reachability.h"
#include "State/Published.h"

// Whether the computer is online, for the screens that need it. Main thread only.
class NetworkMonitor : public QObject {
    Q_OBJECT
    PUBLISHED(bool, isConnected, true)

public:
    NetworkMonitor();

private:
    void update();

    const Reachability reachability;
};
