#pragma once

#include "Platform/Network/Reachability.h"
#include "State/Published.h"

// Whether the computer is online, for the screens that need it. Main thread only.
class NetworkMonitor : public QObject {
    Q_OBJECT
    PUBLISHED(bool, isConnected, true)

public:
    explicit NetworkMonitor(const Reachability &reachability);

    // Whether it is worth asking there: a server on this computer needs no way out.
    bool canReach(const QUrl &address) const;

private:
    void update();

    const Reachability &reachability;
};
