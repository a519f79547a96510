#pragma once

#include "Platform/Devices/Hid.h"
#include "Updates/UpdateRun.h"

// The mouse controller among the computer's HID devices. It has one identity while its firmware runs, and another in
// its bootloader.
class MouseController {
public:
    static constexpr quint16 APP_VID = 0x26AF, APP_PID = 0x2601, DFU_VID = 0x062A, DFU_PID = 0x6E00;

    explicit MouseController(LogCallback logCallback) : logCallback(std::move(logCallback)) {}

    // Whether it has no working firmware; none without a controller, or when some have and some haven't. Not on the
    // main thread.
    static std::optional<bool> isInBootloader();

    void logConnectedHIDDevices() const;

    // Opens the interface that takes commands, in place of one that is open.
    bool openDevice(quint16 productId);
    void closeDevice() { opened.reset(); }
    // Whether several were attached, whatever runs on them. Nobody knows which one is meant, and none was opened.
    bool hasDouble = false;

    // These throw when nothing is open.
    Hid::Device &device();
    // Sends an output report, or a feature report if that fails, filled up with zeros. Throws when both fail.
    void sendReport(quint8 id, const QByteArray &payload);

private:
    const LogCallback logCallback;
    std::optional<Hid::Device> opened;
};
