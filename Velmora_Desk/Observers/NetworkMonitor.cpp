#include "Observers/NetworkMonitor.h"

#include "Base/Log.h"

#include <QHostAddress>
#include <QUrl>

NetworkMonitor::NetworkMonitor(const Reachability &reachability) : reachability(reachability) {
    connect(&reachability, &Reachability::mayHaveChanged, this, [this] {
        if (this->reachability.isSatisfied() != isConnected)
            update();
    });
    update();
}

bool NetworkMonitor::canReach(const QUrl &address) const {
    return isConnected || QHostAddress(address.host()).isLoopback();
}

void NetworkMonitor::update() {
    isConnected = reachability.isSatisfied();
    logLine("🌐 Internet Status: ", isConnected ? "Connected" : "Disconnected");
}
