#include "Observers/NetworkMonitor.h"

#include "Base/Log.h"

NetworkMonitor::NetworkMonitor() {
    connect(&reachability, &Reachability::mayHaveChanged, this, [this] {
        if (reachability.isSatisfied() != isConnected)
            update();
    });
    update();
}

void NetworkMonitor::update() {
    isConnected = reachability.isSatisfied();
    logLine("🌐 Internet Status: ", isConnected ? "Connected" : "Disconnected");
}
