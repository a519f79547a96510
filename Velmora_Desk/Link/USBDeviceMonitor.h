#pragma once

#include "Base/Log.h"
#include "Link/UsbBus.h"

#include <QObject>

// The list of USB devices, for the screens. On the main thread.
class USBDeviceMonitor : public QObject {
    Q_OBJECT

public:
    USBDeviceMonitor(Queue &main, UsbBus &bus) : bus(bus) {
        logLine("####----USBDeviceMonitor----🔌 USBDeviceMonitor init");
        changes = bus.changes.add(main, [this] { Q_EMIT devicesChanged(); });
    }

    QList<USBDeviceInfo> devices() const { return bus.devices(); }

Q_SIGNALS:
    void devicesChanged();

private:
    UsbBus &bus;
    Subscription changes;
};
