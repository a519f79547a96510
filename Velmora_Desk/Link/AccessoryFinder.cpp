/*
 * Finds a USB device to connect with and brings it into Android accessory mode. A search picks the
 * best candidate; if that is already in accessory mode it is opened at once, otherwise it is told
 * to switch, and the search waits for it to come back on the bus in the new mode. A search that
 * isn't cancelled reports its result, or nothing, through `end`, which also stops the waiting.
 * Devices that failed are remembered in givenUp and are chosen again only when no other candidate
 * is left.
 */
#include "Link/AccessoryFinder.h"

#include "Base/Log.h"

#include <QSysInfo>
#include <QtEndian>

#include <algorithm>

namespace {

constexpr auto name = "#####-----UsbConnectionManager----";

// The requests of the Android Open Accessory protocol.
constexpr quint8 getVersion = 51, sendText = 52, startAccessoryMode = 53;

// How the program introduces itself, by the numbers of the protocol: the device starts its application by them.
constexpr const char *introduction[] = {
    "Quelbrin", "Velmora", "Velmora Desk", "1.0", "https://velmora.example/", "velmora-desk",
};

constexpr auto longestAbsence = 10s; // of a device that changes its mode

// The lower, the sooner a device is tried; none when it is never opened.
std::optional<int> rank(const USBDeviceInfo &device) {
    // Having no rank keeps a device out of choose and look until tryAll clears this refusal.
    if (device.refusal == UsbRefusal::otherAwaited)
        return std::nullopt;
    if (isInAccessoryMode(device))
        return 0;
    if (std::pair(device.vendorId, device.productId) == screenSystemId)
        return 1;
    return androidVendorIds.contains(device.vendorId) ? std::optional(2) : std::nullopt;
}

} // namespace

void AccessoryFinder::find(Found newFound) {
    found = std::move(newFound);
    // Device ids are compared only if the list holds the id of the current boot; otherwise its
    // entries are matched with ports. Each match is removed from the list, so an entry sets aside
    // one device once.
    const bool haveSameIds = leftAlone.contains(QSysInfo::bootUniqueId());
    for (const USBDeviceInfo &device : bus.devices())
        if (rank(device) && leftAlone.removeOne(haveSameIds ? QString::number(device.id) : device.port))
            bus.noteRefusal(device.id, UsbRefusal::otherAwaited);
    const auto device = choose();
    if (!device) {
        logLine(name, "🔍 No device to connect with");
        return end(std::nullopt);
    }
    if (isInAccessoryMode(*device))
        return open(*device);
    if (!switchToAccessoryMode(*device)) {
        logLine(name, "❌ The device can't be switched into accessory mode");
        giveUp(device->id);
        return end(std::nullopt);
    }
    logLine(name, "🔁 Switched the device into accessory mode");
    // Set before look, since open passes it on in the Accessory and resets it.
    hasSwitched = true;
    changes = bus.changes.add(queue, [this] { look(); });
    patience = clock.after(longestAbsence, queue, [this] {
        logLine(name, "❌ The device has not come back in accessory mode");
        hasSwitched = false;
        end(std::nullopt);
    });
    // The device may have come back before the listener was added, and then no further change
    // would announce it.
    look();
}

void AccessoryFinder::cancel() {
    // Drops the callback without calling it, so a cancelled search reports nothing.
    found = nullptr;
    changes.cancel();
    patience.cancel();
}

void AccessoryFinder::tryAll() {
    leftAlone.clear();
    for (const USBDeviceInfo &device : bus.devices())
        if (device.refusal == UsbRefusal::otherAwaited)
            bus.noteRefusal(device.id, UsbRefusal::none);
}

bool AccessoryFinder::hasBetterThan(int id) {
    // Called before givenUp is read, because choose also removes the ids of devices that are gone.
    // An id no longer on the bus therefore gives false.
    const auto best = choose();
    return givenUp.contains(id) && best && !givenUp.contains(best->id);
}

std::optional<USBDeviceInfo> AccessoryFinder::choose() {
    const QList<USBDeviceInfo> devices = bus.devices();
    givenUp.removeIf([&](int id) { return std::ranges::find(devices, id, &USBDeviceInfo::id) == devices.end(); });

    std::optional<USBDeviceInfo> best;
    // indexOf is -1 for a device not given up, which puts it ahead of those that are: an untried
    // phone at (-1, 2) beats a given-up accessory at (0, 0). Rank decides only between equals.
    const auto order = [&](const USBDeviceInfo &device) { return std::pair(givenUp.indexOf(device.id), rank(device)); };
    // Tests whether there is a rank, not its value, so rank 0 passes.
    for (const USBDeviceInfo &device : devices)
        if (rank(device) && (!best || order(device) < order(*best)))
            best = device;
    return best;
}

bool AccessoryFinder::switchToAccessoryMode(const USBDeviceInfo &device) {
    const auto handle = bus.open(device);
    const auto version = handle ? handle->ask(getVersion, 2) : std::nullopt;
    // Version 0 means that the device doesn't support the protocol.
    if (!version || qFromLittleEndian<quint16>(version->data()) == 0)
        return false;
    // The index sent is the text's place in the array, so the order there must stay that of the
    // protocol. The added 1 includes the closing zero byte.
    for (quint16 index = 0; const char *text : introduction)
        if (!handle->tell(sendText, index++, QByteArray(text, qstrlen(text) + 1)))
            return false;
    return handle->tell(startAccessoryMode);
}

void AccessoryFinder::look() {
    const QList<USBDeviceInfo> devices = bus.devices();
    // Accepts any device in accessory mode that isn't given up, as the one that switched comes
    // back as a new device on the bus.
    const auto accessory = std::ranges::find_if(
        devices, [this](const USBDeviceInfo &device) { return rank(device) == 0 && !givenUp.contains(device.id); });
    if (accessory != devices.end())
        open(*accessory);
}

void AccessoryFinder::open(const USBDeviceInfo &device) {
    if (auto handle = bus.open(device))
        return end(Accessory{device, std::move(handle), std::exchange(hasSwitched, false)});
    logLine(name, "❌ The device doesn't give its interface");
    giveUp(device.id);
    end(std::nullopt);
}

void AccessoryFinder::end(std::optional<Accessory> accessory) {
    // Moved out first because cancel clears found. The report comes last, when the listener and
    // timer are gone, so the callback can start a new search.
    const Found report = std::move(found);
    cancel();
    report(std::move(accessory));
}
