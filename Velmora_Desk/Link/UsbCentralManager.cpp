/*
 * Decides when a USB connection may begin and passes on what becomes of it. Bus changes, the end
 * of a connection and a wake-up lead to connectByItself, which looks at the attached devices and
 * the surroundings before it calls requestServerStart; the end of a firmware update goes there
 * directly. Flags under requestGuard turn requests away during an update and after shutdown. A
 * flasher needs setFirmwareUpdating first, then releaseForFlasher, and resumeAfterFirmwareUpdate
 * at the end.
 */
#include "Link/UsbCentralManager.h"

#include "Base/Log.h"
#include "Link/ConnectedData.h"

#include <algorithm>

namespace {

constexpr auto name = "#####-----UsbCentralManager----";
constexpr auto settlingTime = 500ms, pauseAfterEnd = 2000ms, pauseAfterUpdate = 1000ms;

// The mouse controller has nothing to connect with: it only shows that the device's screen may follow.
bool mayConnect(const USBDeviceInfo &device) {
    // isCandidate accepts both known ids, so the controller is taken out again: 0x26AF:0x2601
    // gives false, the screen's 0x2207:0x0013 true.
    return isCandidate(device) && std::pair(device.vendorId, device.productId) != mouseControllerId;
}

} // namespace

// usbManager is declared before the private members, so it copies `surroundings` before that is
// moved from.
UsbCentralManager::UsbCentralManager(Queue &main, Clock &clock, UsbBus &bus, SleepAndLock &sleepAndLock,
                                     LinkSurroundings surroundings)
    : usbManager(main, clock, bus, surroundings), main(main), clock(clock), bus(bus),
      surroundings(std::move(surroundings)), sleepingOrLocked(sleepAndLock.isSleepingOrLocked()) {
    connect(&usbManager, &UsbConnectionManager::connectionStatusSubject, this, &UsbCentralManager::setConnected);
    connect(&usbManager, &UsbConnectionManager::deviceIdentified, this, &UsbCentralManager::answer);
    connect(&usbManager, &UsbConnectionManager::androidHandshakeStartedSubject, this,
            &UsbCentralManager::androidHandshakeStartedSubject);
    connect(&usbManager, &UsbConnectionManager::androidAppActiveChanged, this,
            [this](bool isActive) { appActive = isActive; });
    connect(&sleepAndLock, &SleepAndLock::changed, this, &UsbCentralManager::setSleepingOrLocked);

    const auto settle = [this] {
        settling = this->clock.after(settlingTime, this->main, [this] { connectByItself(); });
    };
    changes = bus.changes.add(main, settle);
    // A device that was attached before the listener was added may bring no change to hear of.
    settle();
}

std::optional<QString> UsbCentralManager::connectedDevice() const {
    // usbManager keeps the identity after its connection has ended, so `connected` has to decide.
    return connected ? std::optional(usbManager.connectedDeviceIdentity().value_or(QString())) : std::nullopt;
}

bool UsbCentralManager::requestServerStart(const QString &reason) {
    // Held until startConnection has returned: once a flag is set, no request that was checked
    // before it can still start something.
    const std::lock_guard lock(requestGuard);
    const char *refusal = isShuttingDown             ? "shutting down"
                          : sleepingOrLocked         ? "asleep or locked"
                          : usbManager.isConnected() ? "already connected"
                          : isFirmwareUpdating       ? "firmware update running"
                                                     : nullptr;
    if (refusal) {
        logLine(name, "⏭️ USB start refused (", reason, ") — ", refusal);
        return false;
    }
    logLine(name, "🚀 Requesting USB server start (", reason, ")");
    return usbManager.startConnection();
}

void UsbCentralManager::connectByItself() {
    const QList<USBDeviceInfo> devices = bus.devices();
    if (std::ranges::none_of(devices, mayConnect) || usbManager.isConnected())
        return;
    if (sleepingOrLocked)
        logLine(name, "⏭️ Auto AOA skipped — Mac asleep or locked");
    else if (!surroundings.mayConnectByItself())
        logLine(name, "⏭️ Auto AOA skipped — no active screen scope");
    else
        requestServerStart("deviceMonitor");
}

void UsbCentralManager::setConnected(bool isConnected) {
    // Comes before the comparison below because a failed attempt also reports false, with
    // `connected` false already; after it, such an attempt would set no next try.
    if (!isConnected)
        nextTry = clock.after(pauseAfterEnd, main, [this] {
            if (!usbManager.isConnecting())
                connectByItself();
        });
    if (std::exchange(connected, isConnected) == isConnected)
        return;
    logLine(name, "🟢 Connection status = ", isConnected);
    surroundings.setReceiverActive(isConnected);
    Q_EMIT isConnectedChanged(isConnected);
}

void UsbCentralManager::answer(const QString &identity) {
    // A device without a name counts as unknown and is not looked up.
    const bool isKnown = !identity.isEmpty() && surroundings.isKnownDevice(identity);
    usbManager.sendLine(toLine(connectedData(isKnown)));
    Q_EMIT deviceIdentitySubject(identity);
}

void UsbCentralManager::setSleepingOrLocked(bool isSleepingOrLocked) {
    sleepingOrLocked = isSleepingOrLocked;
    Q_EMIT isSleepingOrLockedChanged(isSleepingOrLocked);
    if (isSleepingOrLocked)
        return;
    usbManager.noteWakeUp();
    if (!usbManager.isConnecting())
        connectByItself();
}

void UsbCentralManager::setFirmwareUpdating(const QString &reason) {
    logLine(name, "🔧 Firmware update started (", reason, ")");
    {
        const std::lock_guard lock(requestGuard);
        isFirmwareUpdating = true;
    }
    // A queued reconnect starts inside usbManager without asking requestServerStart again. It is
    // dropped after the flag is set, or a request in between could queue another.
    usbManager.dropReconnect("firmwareUpdate:" + reason);
}

void UsbCentralManager::releaseForFlasher(const QString &reason) {
    logLine(name, "🔧 Released for flasher (", reason, ")");
    // Closing the device starts a queued reconnect, which would take it back from the flasher, so
    // the queue is emptied first.
    usbManager.dropReconnect("releaseForFlasher:" + reason);
    usbManager.disconnectDevice();
}

void UsbCentralManager::resumeAfterFirmwareUpdate(const QString &reason) {
    logLine(name, "🔧 Firmware update finished (", reason, ")");
    {
        const std::lock_guard lock(requestGuard);
        isFirmwareUpdating = false;
    }
    // Skips the check of mayConnectByItself, but requestServerStart still refuses if the computer
    // is asleep or locked by then.
    resumption = clock.after(pauseAfterUpdate, main, [=, this] { requestServerStart("firmwareUpdateDone:" + reason); });
}

void UsbCentralManager::shutdownForAppTermination() {
    {
        const std::lock_guard lock(requestGuard);
        // Nothing here clears it again, so later requests are refused, those from pending timers
        // too.
        isShuttingDown = true;
    }
    logLine(name, "🛑 App termination requested — shutting down USB without reconnect");
    usbManager.shutdownForAppTermination();
}
