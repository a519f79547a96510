#pragma once

#include <QStringList>

// Whether the person will be let at a USB device that isn't there yet. Linux leaves that to the rules of udev.
namespace DeviceAccess {

struct Identity {
    quint16 vendor;
    quint16 product = 0; // 0: whichever
};

// Root needs no rule, and neither does the virtual device.
bool isGranted(Identity device);

// Whether a rule in one of these folders speaks of the device.
bool hasRule(Identity device, const QStringList &folders);

} // namespace DeviceAccess
