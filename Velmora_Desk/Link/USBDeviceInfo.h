#pragma once

#include <QSet>
#include <QString>

#include <utility>

// Why this program could not use a device when it last tried, or doesn't try to.
enum class UsbRefusal { none, noRights, inUse, otherAwaited };

// A device on the USB bus.
struct USBDeviceInfo {
    int id = 0; // where it sits on the bus; a device that comes back has another one
    quint16 vendorId = 0;
    quint16 productId = 0;
    QString port;         // in which its cable is, such as "1-2.3": it comes back there
    QString manufacturer; // both texts are empty where they can't be read
    QString product;
    UsbRefusal refusal = UsbRefusal::none;
    bool operator==(const USBDeviceInfo &) const = default;
};

// Vendors of Android devices: the Velmora shows itself with one of these ids until it is in accessory mode.
inline const QSet<quint16> androidVendorIds = {0x18D1, 0x04E8, 0x22B8, 0x0BB4, 0x12D1, 0x2717, 0x2A70, 0x1004};

inline constexpr std::pair<quint16, quint16> mouseControllerId = {0x26AF, 0x2601};
inline constexpr std::pair<quint16, quint16> screenSystemId = {0x2207, 0x0013};
inline const QSet<std::pair<quint16, quint16>> knownDeviceIds = {mouseControllerId, screenSystemId};

// Whether it has been switched into accessory mode, in which lines can be exchanged.
inline bool isInAccessoryMode(const USBDeviceInfo &device) {
    return device.vendorId == 0x18D1 && device.productId >= 0x2D00 && device.productId <= 0x2D05;
}

// Whether it shows that the Velmora may be attached.
inline bool isCandidate(const USBDeviceInfo &device) {
    return androidVendorIds.contains(device.vendorId) || isInAccessoryMode(device) ||
           knownDeviceIds.contains({device.vendorId, device.productId});
}

// Whether it is the Velmora, and not a telephone, which may be attached, too.
inline bool isVelmora(const USBDeviceInfo &device) {
    return isInAccessoryMode(device) || knownDeviceIds.contains({device.vendorId, device.productId});
}
