/*
 * Leads from an attached cable to the next screen. On appearing it either takes over a live link
 * or resets it and starts a connection. The device identity then confirms the handshake, and each
 * new device report decides what follows: a greeting for a new device, a wait while data syncs, or
 * the main screen. Losing the link clears what was remembered of that connection and shows why the
 * screen is waiting. Delayed steps check the link and the topmost screen again, since both can
 * change during a pause.
 */
#include "Views/Onboarding/BluetoothScanScreen.h"

#include "Base/Log.h"

namespace {

constexpr auto name = "#####-----UsbScan---";
constexpr auto pauseAfterReset = 150ms, pauseAfterSync = 150ms;
constexpr auto longestSync = 20s;
constexpr auto noCable = "Please Connect the USB cable to Velmora to proceed.";
constexpr auto connecting = "Connecting...";
constexpr auto accessRefused = "The Velmora is attached, but this computer doesn't let you use it.\n"
                               "Copy 70-velmora.rules to /etc/udev/rules.d, then plug the cable in again.";
constexpr auto inUse = "The Velmora is attached, but in use by another program.\n"
                       "If somebody else is signed in to this computer, quit Velmora Desk there.";
constexpr auto otherAwaited = "Waiting for the Velmora that was updated, which gets its settings back from here.\n"
                              "To use the other one instead, unplug that and plug it in again.";
constexpr auto notStored = "The Velmora's settings could not be stored on this computer. They are safe on the device.\n"
                           "Make room on the disk, then plug the cable in again.";

} // namespace

// The notifier ties the greeting to `showHelloScreen`: whoever changes that property also starts
// or stops `helloScreen`, so neither is called directly elsewhere.
BluetoothScanScreen::BluetoothScanScreen(const ScreenServices &services)
    : usbScanUIViewModel(services.clock, services.main), helloScreen(services), services(services),
      usbScanViewModel(services.link, services.clock, services.main),
      helloWatch(usbScanUIViewModel.showHelloScreen.addNotifier(
          [this] { usbScanUIViewModel.showHelloScreen ? helloScreen.appear() : helloScreen.disappear(); })) {
    connect(&services.link.usbManager, &UsbConnectionManager::connectionStatusSubject, this,
            &BluetoothScanScreen::handleLinkStatus);
    connect(&services.link, &UsbCentralManager::androidHandshakeStartedSubject, this,
            &BluetoothScanScreen::forgetConnection);
    connect(&services.link, &UsbCentralManager::deviceIdentitySubject, this,
            &BluetoothScanScreen::handleDeviceIdentity);
    connect(&services.sync, &DeviceSync::deviceDataReceived, this, &BluetoothScanScreen::handleDeviceData);
    connect(&services.sync, &DeviceSync::syncFailed, this, &BluetoothScanScreen::showFailedSync);
    deviceChanges = services.usb.changes.add(services.main, [this] { followCable(); });
}

void BluetoothScanScreen::appear() {
    services.constants.usbAutoConnectScope = UsbAutoConnectScope::bluetoothScan;
    usbScanUIViewModel.resetPairingState(false);
    lastHandledDeviceDataJson.clear(); // so that the device's last report is acted on again
    // The link may not have noticed yet that its device is gone.
    if (services.link.isConnected() && services.usbMonitor.aoaConnected()) {
        // Taking over a live link also uses up the one automatic start. A later return to this
        // screen without a link therefore does not reset the connection by itself.
        hasAutoConnectedOnce = true;
        confirmHandshake("onAppear.alreadyConnected");
        if (services.sync.latestDeviceData()) {
            logLine(name, "♻️ Replaying cached DeviceData on appear (already connected)");
            handleDeviceData();
        }
    } else if (!hasAutoConnectedOnce && !services.link.isSleepingOrLocked()) {
        hasAutoConnectedOnce = true;
        beginFreshConnection();
    }
}

void BluetoothScanScreen::disappear() {
    usbScanUIViewModel.cancelAllWorkItems();
    // The scope is cleared only if it still belongs to this screen. If the next screen has already
    // set its own, the exchange fails and that value stays.
    auto mine = UsbAutoConnectScope::bluetoothScan;
    services.constants.usbAutoConnectScope.compare_exchange_strong(mine, UsbAutoConnectScope::none);
}

void BluetoothScanScreen::beginFreshConnection() {
    connectionStatusText = connecting;
    forgetConnection();
    services.link.resetConnection();
    // While this timer runs, `handleLinkStatus` ignores disconnections, because the reset just
    // above may cause one.
    freshStart = services.clock.after(pauseAfterReset, services.main, [this] { usbScanViewModel.startConnection(); });
}

// Must run for each new connection: otherwise `confirmHandshake` would take the next handshake for
// one already confirmed, and `syncCompleted` would block its reports.
void BluetoothScanScreen::forgetConnection() {
    hasSentConnectionMessage = false;
    lastHandledDeviceDataJson.clear();
    syncCompleted = false;
}

void BluetoothScanScreen::followCable() {
    // Compares with the last waiting text, not with what is displayed. A change among the devices
    // that leaves the reason as it was therefore does not overwrite another message, such as the
    // one about a full disk.
    if (!services.link.isConnected() && waitingText != textWhileWaiting())
        showWaiting();
}

void BluetoothScanScreen::showWaiting() { connectionStatusText = waitingText = textWhileWaiting(); }

// The link tries by itself, again and again, to connect with what is attached.
QString BluetoothScanScreen::textWhileWaiting() const {
    QList<USBDeviceInfo> devices = services.usb.devices();
    devices.removeIf([](const USBDeviceInfo &device) { return !isVelmora(device); });
    const auto isRefused = [&](UsbRefusal reason) {
        return std::ranges::count(devices, reason, &USBDeviceInfo::refusal) > 0;
    };
    // The order sets which reason wins when several devices are attached. With one refused for
    // `noRights` and another for `otherAwaited`, the text is `accessRefused`. A device without any
    // of these refusals shows only when no other has one.
    return devices.isEmpty()                     ? noCable
           : isRefused(UsbRefusal::noRights)     ? accessRefused
           : isRefused(UsbRefusal::inUse)        ? inUse
           : isRefused(UsbRefusal::otherAwaited) ? otherAwaited
                                                 : connecting;
}

// Acts only on a loss. A new connection is taken up when the device identity arrives, not here.
void BluetoothScanScreen::handleLinkStatus(bool isConnected) {
    // The connection that `beginFreshConnection` itself has ended is no news.
    if (isConnected || freshStart.isActive())
        return;
    forgetConnection();
    showWaiting();
    usbScanUIViewModel.showLoadingScreen = false;
    usbScanUIViewModel.showBlescanGif = false;
    // Through `helloWatch` this also stops a greeting that is showing, and with it the pending
    // step to the next screen.
    usbScanUIViewModel.showHelloScreen = false;
}

void BluetoothScanScreen::handleDeviceIdentity(const QString &identity) {
    logLine(name, "📱 DeviceIdentity received: ", identity, " — triggering handshake");
    confirmHandshake("deviceIdentityReceived");
}

void BluetoothScanScreen::confirmHandshake(const char *reason) {
    // The link is tested first, so a call without one does not use up the single confirmation. Of
    // the calls from `appear` and from the identity signal, the first that finds a link wins.
    if (!services.link.isConnected() || std::exchange(hasSentConnectionMessage, true))
        return;
    connectionStatusText = "Connected — waiting for device data...";
    logLine(name, "✅ Handshake complete — ConnectedData handled by UsbCentralManager");
    endRecovery(" — reconnect confirmed (" + QByteArray(reason) + ")");
    usbScanUIViewModel.cancelPendingTransitions();
}

void BluetoothScanScreen::endRecovery(const QByteArray &why) {
    if (!services.constants.isRecoveringToBluetoothScanAfterDisconnect)
        return;
    logLine(name, "✅ Clearing isRecoveringToBluetoothScanAfterDisconnect", why);
    services.constants.isRecoveringToBluetoothScanAfterDisconnect = false;
}

// Acts once on each report of the device. A report with the same text is the same report.
void BluetoothScanScreen::handleDeviceData() {
    // This test comes before the report is remembered. Otherwise a report that arrived under
    // another screen would count as handled.
    if (services.navigation.topmost() != this) // it will look when it appears again
        return;
    // A report must be present here, as the pointer is not tested; `appear` checks that before it
    // replays one.
    const DeviceDataModel &device = *services.sync.latestDeviceData();
    const QByteArray &json = services.sync.latestDeviceDataJson();
    // For example, a report with data available but not synced shows the sync, the same text again
    // does nothing, and one with `dataSyncDone` completes it. After that, further reports are
    // ignored until `forgetConnection`.
    if (std::exchange(lastHandledDeviceDataJson, json) == json || syncCompleted)
        return;
    if (!device.dataAvailable)
        greetNewDevice();
    else if (device.dataSyncDone)
        completeSync();
    else
        showSync();
}

void BluetoothScanScreen::showSync() {
    connectionStatusText = "Syncing data...";
    usbScanUIViewModel.showBlescanGif = false;
    usbScanUIViewModel.scheduleSyncLoadingTimeout(false, longestSync);
}

void BluetoothScanScreen::showFailedSync() {
    connectionStatusText = notStored;
    usbScanUIViewModel.cancelAllWorkItems();
}

void BluetoothScanScreen::completeSync() {
    // Set before the pause, so that another report within those 150 ms cannot restart the `finish`
    // timer.
    syncCompleted = true;
    connectionStatusText = "Sync complete!";
    finish = services.clock.after(pauseAfterSync, services.main, [this] { finishSync(); });
}

void BluetoothScanScreen::finishSync() {
    // Clearing `syncCompleted` here lets a later report, or the replay when this screen appears
    // again, complete the sync anew.
    if (!services.link.isConnected() || services.navigation.topmost() != this)
        return forgetConnection(); // the device has gone again: the main screen would wait for it in vain
    endRecovery(" — sync complete");
    services.navigation.replace(ScreenType::sideMenuView);
}

void BluetoothScanScreen::greetNewDevice() {
    connectionStatusText = "Setting up new device...";
    usbScanUIViewModel.isInFinalTransition = false;
    if (!usbScanUIViewModel.showBlescanGif)
        usbScanUIViewModel.beginFinalTransition();
    usbScanUIViewModel.schedulePostBleAction([this] {
        // The device may have gone meanwhile, or another screen have come.
        if (!services.link.isConnected() || services.navigation.topmost() != this)
            return;
        // Raised before the loading screen is lowered, so that one of the two flags is set
        // throughout. The change also starts the greeting's own timers.
        usbScanUIViewModel.showHelloScreen = true;
        usbScanUIViewModel.showLoadingScreen = false;
    });
}
