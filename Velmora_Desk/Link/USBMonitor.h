#pragma once

#include "Link/UsbBus.h"

#include <QObject>

#include <algorithm>

// Whether a device in accessory mode is attached, be it open or not. On the main thread.
class USBMonitor : public QObject {
    Q_OBJECT

public:
    USBMonitor(Queue &main, UsbBus &bus) : bus(bus), changes(bus.changes.add(main, [this] { read(); })) { read(); }

    bool aoaConnected() const { return isAttached; }

Q_SIGNALS:
    void aoaConnectedChanged(bool aoaConnected);

private:
    void read() {
        const QList<USBDeviceInfo> devices = bus.devices();
        const bool attached = std::ranges::any_of(devices, isInAccessoryMode);
        if (std::exchange(isAttached, attached) != attached)
            Q_EMIT aoaConnectedChanged(attached);
    }

    UsbBus &bus;
    bool isAttached = false;
    const Subscription changes;
};
