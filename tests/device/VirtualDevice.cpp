#include "device/VirtualDevice.h"

#include <algorithm>

const UsbDescription VirtualDevice::velmora{.vendor = 0x2207,
                                            .product = 0x0013,
                                            .manufacturer = "Quelbrin",
                                            .name = "Velmora",
                                            .interfaces = {{0xFF, 0x42, 0x81, 0x01}},
                                            .interfaceCount = 1,
                                            .accessoryVersion = 2};

bool VirtualDevice::expect(const QByteArray &text, std::chrono::duration<double> patience) {
    std::unique_lock lock(bus.mutex);
    return bus.changed.wait_for(lock, patience, [&] {
        const auto found =
            std::find_if(lines.begin(), lines.end(), [&](const auto &line) { return line.contains(text); });
        if (found == lines.end())
            return false;
        lines.erase(found);
        return true;
    });
}

void VirtualDevice::received(const QByteArray &bytes) {
    unfinished += bytes;
    for (qsizetype end; (end = unfinished.indexOf('\n')) >= 0; unfinished.remove(0, end + 1))
        lines += unfinished.first(end);
    bus.changed.notify_all();
}
