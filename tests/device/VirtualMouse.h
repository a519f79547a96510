#pragma once

#include "device/HidPacket.h"

#include <QList>
#include <QTemporaryDir>

#include <mutex>
#include <optional>
#include <thread>

// The device's mouse controller, as hidapi shows it to this program and to those that it starts: the running firmware,
// a bootloader and a flash memory. Like a real one it takes only what comes in the right form and order. Usable from
// any thread.
class VirtualMouse {
public:
    enum class Mode { unplugged, application, bootloader };

    // What its firmware takes for the request to restart into the bootloader.
    static constexpr auto bootloaderCommand = "B007C0DE01";
    static constexpr auto firstFirmware = "the firmware that it was sold with";

    struct Quirks {
        bool refusesOutputReports = false;
        bool acknowledgesByInputReport = false;
        bool hasNoStatus = false;
        std::optional<char> ignoredCommand;
        int unpluggedAtPage = -1;
        bool movesForBootloader = false;  // which is at another place on the bus
        Mode neighbour = Mode::unplugged; // of another mouse, from when this one next comes on the bus
        bool isNeighbourOnBluetooth = false;
    };

    explicit VirtualMouse(Mode mode = Mode::application);
    ~VirtualMouse();

    void become(Mode mode);
    void setQuirks(const Quirks &quirks);

    Mode mode() const;
    // From where the firmware begins.
    QByteArray flash() const;
    // What it has been sent, each as "output 04 80 a0 …" or "feature …", up to the eighth byte.
    QList<QByteArray> reports() const;

private:
    void serve();
    std::optional<QByteArray> answer(const HidPacket &question);
    bool receive(const QByteArray &report, bool isFeature);
    void obey(const QByteArray &command);
    bool writePage(const QByteArray &report);

    const QTemporaryDir folder; // its part of /sys, and the door
    const int door;

    mutable std::recursive_mutex mutex; // for all below
    Mode current = Mode::unplugged;
    Quirks quirks;
    QList<HidPacket::Interface> interfaces; // the last takes the commands
    uint32_t lastNode = 0;
    QByteArray memory = firstFirmware;
    QList<QByteArray> received;
    enum { Waiting, Initialized, Erased, Programmed } phase = Waiting;
    char acknowledged = 0;
    QByteArray inputReport;

    std::thread thread;
};
