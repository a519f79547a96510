#pragma once

#include "Platform/Reachability.h"

// Whether the computer is online, for the screens that need it. Main thread only.
class NetworkMonitor : public QObject {
    Q_OBJECT
    Q_PROPERTY(bool isConnected READ isConnected NOTIFY isConnectedChanged)

public:
    NetworkMonitor();

    bool isConnected() const { return connected; }

Q_SIGNALS:
    void isConnectedChanged();

private:
    void update();

    const Reachability reachability;
    bool connected = true;
};
