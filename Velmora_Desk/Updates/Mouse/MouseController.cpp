#include "Updates/Mouse/MouseController.h"

#include "Updates/Mouse/MouseFirmwareUpdateError.h"

#include <algorithm>

namespace {

constexpr quint16 firstVendorPage = 0xFF00;

// Those on the cable. What is on Bluetooth may be the same one once more, or somebody else's.
QList<Hid::Interface> controllers() {
    QList<Hid::Interface> found = Hid::interfaces();
    found.removeIf([](const Hid::Interface &each) {
        const std::pair id(each.vendor, each.product);
        return each.isOnBluetooth || (id != std::pair(MouseController::APP_VID, MouseController::APP_PID) &&
                                      id != std::pair(MouseController::DFU_VID, MouseController::DFU_PID));
    });
    return found;
}

const Hid::Interface *chooseInterface(const QList<Hid::Interface> &interfaces) {
    using Pass = bool (*)(const Hid::Interface &);
    constexpr Pass passes[] = {
        [](const Hid::Interface &each) {
            return each.usagePage >= firstVendorPage && (each.lengths.output > 0 || each.lengths.feature > 0);
        },
        [](const Hid::Interface &each) { return each.lengths.feature > 0; },
        [](const Hid::Interface &each) { return each.lengths.output > 0; },
    };
    for (const Pass pass : passes)
        if (const auto found = std::ranges::find_if(interfaces, pass); found != interfaces.end())
            return &*found;
    return nullptr;
}

} // namespace

std::optional<bool> MouseController::isInBootloader() {
    const QList<Hid::Interface> all = controllers();
    const bool works = std::ranges::count(all, APP_PID, &Hid::Interface::product) > 0,
               waits = std::ranges::count(all, DFU_PID, &Hid::Interface::product) > 0;
    return works == waits ? std::nullopt : std::optional(waits);
}

void MouseController::logConnectedHIDDevices() const {
    const QList<Hid::Interface> interfaces = Hid::interfaces();
    for (const Hid::Interface &each : interfaces)
        logCallback(QString::asprintf("🔎 Connected HID device — VID: 0x%04X, PID: 0x%04X", each.vendor, each.product));
    if (interfaces.isEmpty())
        logCallback("🔎 No HID devices enumerated at all right now");
}

bool MouseController::openDevice(quint16 productId) {
    closeDevice();
    const quint16 vendorId = productId == DFU_PID ? DFU_VID : APP_VID;
    logCallback(QString::asprintf("🔍 Searching VID=0x%04X PID=0x%04X", vendorId, productId));
    QList<Hid::Interface> interfaces = controllers();
    hasDouble = std::ranges::any_of(interfaces, [&](const auto &each) { return each.port != interfaces[0].port; });
    if (hasDouble) {
        logCallback("❌ Several devices could be meant");
        return false;
    }
    interfaces.removeIf([&](const auto &each) { return each.product != productId; });
    if (interfaces.isEmpty()) {
        logCallback("❌ No devices found with this VID/PID");
        return false;
    }
    for (const Hid::Interface &each : interfaces)
        logCallback(QString::asprintf("➡ Found device — UsagePage: 0x%04X, OutputLen: %d, FeatureLen: %d, InputLen: %d",
                                      each.usagePage, each.lengths.output, each.lengths.feature, each.lengths.input));

    const Hid::Interface *chosen = chooseInterface(interfaces);
    if (!chosen) {
        logCallback("❌ No suitable interface found (need feature or output report support)");
        return false;
    }
    QString error;
    opened = Hid::Device::open(*chosen, error);
    if (!opened) {
        logCallback("❌ Opening the interface failed (" + error + ") — check that 70-velmora.rules is installed");
        return false;
    }
    logCallback(QString::asprintf("✅ Opened interface: OutputLen=%d, FeatureLen=%d, InputLen=%d",
                                  chosen->lengths.output, chosen->lengths.feature, chosen->lengths.input));
    return true;
}

Hid::Device &MouseController::device() {
    if (!opened)
        throw MouseFirmwareUpdateError::deviceNotOpen();
    return *opened;
}

void MouseController::sendReport(quint8 id, const QByteArray &payload) {
    const Hid::ReportLengths lengths = device().interface.lengths;
    const auto report = [&](int length) { return QByteArray(char(id) + payload).leftJustified(length, 0, true); };
    if (lengths.output > 0 && device().sendOutputReport(report(lengths.output)))
        return;
    if (lengths.feature > 0 && device().sendFeatureReport(report(lengths.feature)))
        return;
    throw MouseFirmwareUpdateError::reportSendFailed(id);
}
