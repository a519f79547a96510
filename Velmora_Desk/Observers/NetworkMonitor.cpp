#include "Observers/NetworkMonitor.h"

#include "Base/Log.h"

NetworkMonitor::NetworkMonitor() {
    connect(&reachability, &Reachability::mayHaveChanged, this, [this] {
        if (reachability.isSatisfied() != connected)
            update();
    });
    update();
}

void NetworkMonitor::update() {
    connected = reachability.isSatisfied();
    logLine("🌐 Internet Status: ", connected ? "Connected" : "Disconnected");
    Q_EMIT isConnectedChanged();
}
