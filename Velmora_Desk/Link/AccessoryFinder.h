#pragma once

#include "Base/Clock.h"
#include "Link/UsbBus.h"

// Finds the device on the bus and opens it in accessory mode, into which it switches it first where necessary. Runs on
// the link's queue.
class AccessoryFinder {
public:
    struct Accessory {
        USBDeviceInfo device;
        std::unique_ptr<UsbHandle> handle;
        bool isJustSwitched; // into accessory mode, by this program
    };
    // Gets the open device, or nothing when none could be opened.
    using Found = std::function<void(std::optional<Accessory>)>;

    AccessoryFinder(Clock &clock, Queue &queue, UsbBus &bus) : clock(clock), queue(queue), bus(bus) {}

    // Calls `newFound` once, unless the search is cancelled before.
    void find(Found newFound);
    void cancel();

    // Tries this device only after all others, until it is unplugged.
    void giveUp(int id) {
        givenUp.removeAll(id);
        givenUp += id;
    }
    // Until `tryAll`, doesn't try these, unless they are plugged in anew. The list has the id and the port of each, and
    // `QSysInfo::bootUniqueId`: since the computer has started anew, only the ports are the same.
    void leaveAlone(const QStringList &devices) { leftAlone = devices; }
    void tryAll();
    // Whether this one was given up before, and there is another to try.
    bool hasBetterThan(int id);

private:
    std::optional<USBDeviceInfo> choose();
    bool switchToAccessoryMode(const USBDeviceInfo &device);
    void look();
    void open(const USBDeviceInfo &device);
    void end(std::optional<Accessory> accessory);

    Clock &clock;
    Queue &queue;
    UsbBus &bus;

    Found found;
    bool hasSwitched = false; // this or an earlier search has switched a device that nobody has opened yet
    QList<int> givenUp;       // ids of devices; the one given up longest ago comes first
    QStringList leftAlone;    // and not found yet
    Subscription changes;     // of the bus, while a switched device is away
    Timer patience;
};
