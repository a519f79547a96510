#pragma once

#include "Link/UsbConnectionManager.h"
#include "Platform/Session/SleepAndLock.h"

// Decides when the link to the device begins and ends, and answers the device when it says who it is. On the main
// thread, except where a function says otherwise.
class UsbCentralManager : public QObject {
    Q_OBJECT

public:
    UsbCentralManager(Queue &main, Clock &clock, UsbBus &bus, SleepAndLock &sleepAndLock,
                      LinkSurroundings surroundings);

    // The device's application can be talked to.
    bool isConnected() const { return connected; }
    // Who it is; empty when that device has no name, and none without a device.
    std::optional<QString> connectedDevice() const;
    // The device's application has said something since the device was opened.
    bool androidAppActive() const { return appActive; }
    // From any thread.
    bool isSleepingOrLocked() const { return sleepingOrLocked; }

    // Begins to connect, if this is the time for it. `reason` is for the console. From any thread.
    bool requestServerStart(const QString &reason);
    // Ends the connection, so that the next device is met as a new one.
    void resetConnection(const Queue::Job &closed = {}) { usbManager.resetConnection(closed); }

    // While the device's firmware is updated, no connection begins. The present one stays until it is released.
    void setFirmwareUpdating(const QString &reason);
    // Gives the device to another program. Returns when it is closed.
    void releaseForFlasher(const QString &reason);
    void resumeAfterFirmwareUpdate(const QString &reason);

    // Tells the device that the program ends, and connects no more. Returns when the device is closed.
    void shutdownForAppTermination();

    UsbConnectionManager usbManager;

Q_SIGNALS:
    void isConnectedChanged(bool isConnected);
    void isSleepingOrLockedChanged(bool isSleepingOrLocked);
    // Who the device is, once for each connection, after it has been answered.
    void deviceIdentitySubject(const QString &identity);
    // The device's application has begun to shake hands.
    void androidHandshakeStartedSubject();

private:
    void setConnected(bool isConnected);
    void setSleepingOrLocked(bool isSleepingOrLocked);
    void answer(const QString &identity);
    void connectByItself();

    Queue &main;
    Clock &clock;
    UsbBus &bus;
    const LinkSurroundings surroundings;

    bool connected = false;
    bool appActive = false;
    std::atomic<bool> sleepingOrLocked;
    std::mutex requestGuard; // for both below
    bool isFirmwareUpdating = false;
    bool isShuttingDown = false;

    Subscription changes; // of the bus
    Timer settling;       // of the bus, before its devices are looked at
    Timer nextTry;        // after a connection has ended
    Timer resumption;     // after a firmware update
};
