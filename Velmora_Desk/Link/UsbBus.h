#pragma once

#include "Base/Listeners.h"
#include "Base/WaitingThread.h"
#include "Link/USBDeviceInfo.h"

#include <QList>

#include <memory>
#include <mutex>
#include <optional>

struct libusb_context;
struct libusb_device_handle;
struct libusb_transfer;

// An open device. Call it from one queue. The functions that it is given run on the thread of the bus and must return
// soon.
class UsbHandle {
public:
    static constexpr qsizetype largestTransfer = 16384;

    ~UsbHandle();
    UsbHandle(const UsbHandle &) = delete;

    // Requests that the vendor has defined, of at most a second each.
    std::optional<QByteArray> ask(quint8 request, quint16 length);
    bool tell(quint8 request, quint16 index = 0, const QByteArray &data = {});

    // `received` gets all that comes, in order. When it answers false, the device has to wait until `resumeReading`.
    // `ended` is called once, when the device has gone or reads keep failing.
    void startReading(std::function<bool(const QByteArray &)> received, std::function<void()> ended);
    void resumeReading();

    // One write at a time, of at most `largestTransfer` bytes. `written` gets how many of them have left after at most
    // `patience`.
    void write(const QByteArray &bytes, std::chrono::milliseconds patience, std::function<void(qsizetype)> written);

private:
    friend class UsbBus;
    class Transfer;

    explicit UsbHandle(libusb_device_handle *handle);

    // Takes the interface over which lines are exchanged. An error of libusb, or 0.
    int claimAccessory();
    void read(Transfer &next);
    void take(Transfer &next, const libusb_transfer &transfer);

    libusb_device_handle *const handle;
    int interface = -1;
    int packetSize = 0;
    std::function<bool(const QByteArray &)> received;
    std::function<void()> readingEnded;
    int failures = 0;         // of reads, in a row
    bool isInLongRun = false; // the last read ended on a full packet: more may follow, or not
    std::unique_ptr<Transfer> reading, writing;
};

// The USB bus: everything that the link asks of libusb, and nothing else. Usable from any thread.
class UsbBus {
public:
    UsbBus();
    ~UsbBus();

    // What is on the bus, in its order. Empty until the bus has been read for the first time.
    QList<USBDeviceInfo> devices() const;
    // Of these, the ids of one kind.
    QSet<int> idsOf(bool (*kind)(const USBDeviceInfo &)) const;

    // Hear of every change of `devices`.
    Listeners changes;

    // None when the device has gone, or may not be used; it then has a `refusal`. Of one in accessory mode, the
    // interface over which lines are exchanged is taken as well.
    std::unique_ptr<UsbHandle> open(const USBDeviceInfo &device);
    // It lasts until the device is unplugged, or opened.
    void noteRefusal(int id, UsbRefusal refusal);

private:
    void wait();
    void read();

    libusb_context *context = nullptr;
    std::atomic<bool> isOutdated = true;
    mutable std::mutex mutex;
    QList<USBDeviceInfo> present;
    std::optional<WaitingThread> thread;
};
