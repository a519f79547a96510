#pragma once

#include "device/UsbPacket.h"

#include <QByteArray>
#include <QList>

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

class UsbDevice;

// A USB bus of our own. While it exists, libusb shows it in place of the computer's, to this program and to those that
// this one starts, provided that they load the libusb that is built here.
class VirtualBus {
public:
    VirtualBus();
    ~VirtualBus();

    // Whether all programs have handled what has happened on the bus, and have answered it with nothing new. A test
    // that moves the clock lets settle() ask this as well:
    //
    //     isElsewhereAtRest = [&] { return bus.isAtRest(); };
    bool isAtRest();

    // Guards the devices and whatever lives on them.
    std::recursive_mutex mutex;
    std::condition_variable_any changed;

private:
    friend class UsbDevice;

    void serve();
    void welcome(int program);
    void hear(int program);
    void handle(int program, const UsbPacket &packet, const std::string &bytes);
    void dismiss(int program);
    void tell(int program, const UsbPacket &packet, const void *bytes = nullptr, size_t size = 0);

    QList<UsbDevice *> devices;
    QList<int> programs; // the sockets to them
    QList<int> restless; // of these, who has not answered yet whether it is at rest
    int told = 0;        // how many things have happened
    int toldBefore = 0;  // when this was last asked: a program may still be dealing with what has happened since
    uint32_t lastAddress = 0, lastPort = 0;

    const int door; // the socket where programs come in
    std::thread thread;
};

// A device that can be plugged into the bus. It speaks the accessory protocol: asked to, it leaves and returns as an
// accessory, which carries bytes both ways. Usable from any thread.
class UsbDevice {
public:
    // (0x18D1, 0x2D00), with the accessory's interface alone.
    static const UsbDescription accessory;

    explicit UsbDevice(VirtualBus &bus, const UsbDescription &plain, const UsbDescription &switched = accessory);
    UsbDevice(const UsbDevice &) = delete;
    virtual ~UsbDevice();

    // Each time it gets a new address. It has a port of its own, and keeps to that until it gets another one.
    void plug();
    void unplug();
    void changePort();

    // What the program has introduced itself with, by number, before it switched the device.
    QList<QByteArray> accessoryTexts() const;

    // Gives the program a run of bytes. A read ends with the run, unless that fills its last packet: then the next run
    // joins it, as on a real cable.
    virtual void send(const QByteArray &run);
    // What the program has written since the last call.
    QByteArray takeWritten();

    // The next write carries only `bytes` and then fails; the next read fails. Several calls hold for as many
    // transfers. With a time-out, the device takes no more and the program has to give up; after a stall all transfers
    // fail, until the program clears the endpoint.
    enum class Fault { Error = 1, TimeOut = 2, Stall = 4, Unplug = 5 }; // as in libusb_transfer_status
    void failWrite(Fault fault, qsizetype bytes = 0);
    void failRead(Fault fault);

    // A slow device: its application takes no write until `startTime` after it has come as an accessory, and then needs
    // `writeTime` for each. Both are real time; a test with a clock of its own holds the writes instead.
    void slowDown(std::chrono::milliseconds startTime, std::chrono::milliseconds writeTime = {});
    // While they are held, writes wait, until the program gives them up.
    void holdWrites(bool areHeld);

protected:
    // The device has come on the bus as an accessory. Here and below, the bus is locked.
    virtual void opened() {}
    // The program has written something.
    virtual void received(const QByteArray &) {}

    VirtualBus &bus;

private:
    friend class VirtualBus;
    using Time = std::chrono::steady_clock::time_point;

    struct Transfer {
        int program;
        UsbPacket packet;
        Time deadline;
        qsizetype length = 0; // of what has gone over
        QByteArray read = {};
        QByteArray toWrite = {};
        Time due = {}; // when the device takes that
    };

    void attach(const UsbDescription &as);
    void detach();
    void show(int program) const;
    bool isAccessory() const { return description->vendor == accessory.vendor; }

    void submit(Transfer transfer, const QByteArray &data);
    void control(Transfer &transfer, const QByteArray &data);
    void takeWrites();
    void write(Transfer &transfer, const QByteArray &data);
    Time nextEvent() const;
    bool hasBytesOnTheirWay() const;
    void fillReads();
    void fail(const Transfer &transfer, Fault fault);
    void end(const Transfer &transfer, int status);
    void endAll(int status, const std::function<bool(const Transfer &)> &condition);

    const UsbDescription plain, switched;
    const UsbDescription *description = nullptr; // none while it is unplugged
    uint32_t address = 0, port = 0;
    QList<QByteArray> texts;

    QList<Transfer> reads;  // that wait for a run
    QList<Transfer> writes; // that wait for the device
    QList<Transfer> stuck;  // that the program has to give up
    QList<QByteArray> runs; // for the program
    qsizetype taken = 0;    // of the first run
    QByteArray written;

    std::chrono::milliseconds startTime{}, writeTime{};
    Time started;
    bool areWritesHeld = false;

    QList<Fault> readFaults;
    QList<std::pair<Fault, qsizetype>> writeFaults;
    QList<uint32_t> stalled; // endpoints
};
