#pragma once

#include "Link/UsbBus.h"

// The loader of a chip, which takes its firmware. On the USB bus it is another device than the system that runs.
namespace ChipLoader {

inline constexpr quint16 rockchip = 0x2207, mediaTek = 0x0E8D; // vendors
inline constexpr auto otherIsThere =
    "Another device is waiting for its firmware. Please unplug that one, and press UPDATE again.";

// These vendors also make what is built into computers, and a running Rockchip has a number below 0x100.
inline bool isLoader(const USBDeviceInfo &device) {
    static const QSet<quint16> ofMediaTek = {0x0003, 0x2000, 0x2001, 0x20FF, 0x3000, 0x6000};
    return (device.vendorId == rockchip && device.productId > 0xFF) ||
           (device.vendorId == mediaTek && ofMediaTek.contains(device.productId));
}

} // namespace ChipLoader
