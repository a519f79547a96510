/*
 * Sets up a fresh USB connection and waits until the device's application has been heard over it.
 * Two things must come together, in either order: a connected session and a sign of activity,
 * which is a handshake, a line of data or an application already known to be active. Both paths
 * meet in confirmAndroidActivity, which then sends the two connection messages and schedules the
 * next screen. isScreenActive guards the handlers and goes false as soon as the messages are due,
 * so they are sent once per appearance.
 */
#include "Views/Onboarding/UsbScanScreen.h"

#include "Base/Log.h"
#include "Models/Connection.h"

#include <algorithm>

namespace {

constexpr auto name = "#####-----UsbScreen----";
constexpr auto pauseAfterReset = 350ms, listSettlingTime = 300ms, pauseAfterMessages = 400ms, returnTime = 300ms;

} // namespace

UsbScanScreen::UsbScanScreen(const ScreenServices &services)
    : services(services), usbScanViewModel(services.link, services.clock, services.main),
      usbDeviceMonitor(services.main, services.usb) {
    const UsbConnectionManager *usb = &services.link.usbManager;
    connect(&usbDeviceMonitor, &USBDeviceMonitor::devicesChanged, this, &UsbScanScreen::awaitDeviceList);
    connect(&services.usbMonitor, &USBMonitor::aoaConnectedChanged, this, &UsbScanScreen::handleAoaConnectedChange);
    connect(usb, &UsbConnectionManager::connectionStatusSubject, this, &UsbScanScreen::handleConnectionStatus);
    connect(usb, &UsbConnectionManager::androidHandshakeSubject, this,
            [this] { confirmAndroidActivity("🤝 androidHandshakeReady received"); });
    // Any line with content proves that the application is running, whatever it says. One that is
    // only white space, such as "\r\n", trims to nothing and doesn't count.
    connect(usb, &UsbConnectionManager::receivedDataSubject, this, [this](const QByteArray &line) {
        if (!line.trimmed().isEmpty())
            confirmAndroidActivity("🟢 Confirmed Android activity from USB data");
    });
}

void UsbScanScreen::appear() {
    // Activity heard during an earlier stay says nothing about the connection that is to be made
    // now.
    hasConfirmedAndroidActivity = false;
    isScreenActive = true;
    services.sync.clearLatestDeviceData();
    services.constants.usbAutoConnectScope = UsbAutoConnectScope::usbScan;
    // An existing session is dropped too, not only a candidate without one: this screen wants a
    // connection of its own making. The new start follows 350 ms after the reset.
    if (services.link.isConnected() || hasCandidate()) {
        logLine(name, "♻️ Resetting UsbScanScreen state for a fresh USB connection");
        services.link.resetConnection();
        const char *reason = "UsbScanScreen.onAppear.freshReconnect";
        logLine(name, "⏳ Scheduling fresh USB connection (", reason, ") in 0.35s");
        freshStart =
            services.clock.after(pauseAfterReset, services.main, [=, this] { startFreshUsbConnection(reason); });
    } else {
        // Without a device there is nothing to start yet; handleDeviceListChange tries again when
        // the list has changed.
        triggerAoaConnection("UsbScanScreen.onAppear");
    }
    logLine(name, "isConnected: ", services.link.isConnected());
    handleAoaConnectedChange(services.usbMonitor.aoaConnected());
    awaitDeviceList();
}

void UsbScanScreen::disappear() {
    isScreenActive = false;
    // The scope is given up only if it is still this screen's. If the next screen has already set
    // sleepMode, say, the comparison fails and that value stays.
    auto mine = UsbAutoConnectScope::usbScan;
    services.constants.usbAutoConnectScope.compare_exchange_strong(mine, UsbAutoConnectScope::none);
}

bool UsbScanScreen::hasCandidate() const { return std::ranges::any_of(usbDeviceMonitor.devices(), isCandidate); }

void UsbScanScreen::startFreshUsbConnection(const char *reason) {
    // The conditions of appear may have changed during the pause: the screen may be gone, a
    // session may be up or the device unplugged. Each is checked again before the start.
    if (!isScreenActive)
        return;
    if (services.link.isConnected()) {
        logLine(name, "⏭️ Fresh USB reconnect skipped (", reason, ") — session already connected");
    } else if (!hasCandidate()) {
        logLine(name, "⏭️ Fresh USB reconnect skipped (", reason, ") — no AOA-capable USB device");
    } else {
        logLine(name, "🚀 Starting fresh USB connection (", reason, ")");
        triggerAoaConnection(reason);
    }
}

void UsbScanScreen::triggerAoaConnection(const char *reason) {
    // These checks stand here as well because the device list handler calls this directly. A
    // session that is up is left alone, and without a candidate no attempt is made.
    if (services.link.isConnected()) {
        logLine(name, "⏭️ Skipping AOA start (", reason, ") — session already connected");
    } else if (!hasCandidate()) {
        logLine(name, "⏭️ Skipping AOA start (", reason, ") — no AOA-capable USB device");
    } else {
        logLine(name, "🚀 Triggering AOA connection (", reason, ")");
        usbScanViewModel.startConnection();
    }
}

void UsbScanScreen::awaitDeviceList() {
    // Waits 300 ms before reading the list, so the decision rests on what is there then and not on
    // the moment of the change.
    listChange = services.clock.after(listSettlingTime, services.main, [this] { handleDeviceListChange(); });
}

void UsbScanScreen::handleDeviceListChange() {
    if (!isScreenActive)
        return;
    logLine(name, "USB device list count: ", usbDeviceMonitor.devices().size(), ", hasAoACandidate: ", hasCandidate());
    if (hasCandidate())
        triggerAoaConnection("UsbScanScreen.deviceMonitor");
}

void UsbScanScreen::handleAoaConnectedChange(bool aoaConnected) {
    // This only logs; attempts start from appear and from the device list.
    if (isScreenActive)
        logLine(name, "AOA connected: ", aoaConnected);
}

void UsbScanScreen::handleConnectionStatus(bool isConnected) {
    if (!isScreenActive)
        return;
    logLine(name, "USB connectionStatus: ", isConnected);
    // A lost connection takes its confirmation with it, so the next session has to be confirmed
    // anew. A session that comes up after the activity was heard is completed at once by the next
    // branch.
    if (!isConnected)
        hasConfirmedAndroidActivity = false;
    else if (hasConfirmedAndroidActivity || services.link.androidAppActive())
        confirmAndroidActivity("🟢 Treating active USB session as confirmed Android activity");
    else
        logLine(name, "⏭️ Waiting for Android activity before sending UsbConnectedData");
}

void UsbScanScreen::confirmAndroidActivity(const char *sign) {
    if (!isScreenActive)
        return;
    // The sign is logged only the first time, but the flag is kept even without a session. If a
    // handshake comes before the connected status, handleConnectionStatus finds the flag set and
    // calls this again to send the messages.
    if (!std::exchange(hasConfirmedAndroidActivity, true))
        logLine(name, sign);
    if (services.link.isConnected())
        sendConnectionMessages();
}

// Tells the device that it is connected, which ends the work of this screen.
void UsbScanScreen::sendConnectionMessages() {
    // Cleared before sending, so that a status or line arriving meanwhile can't send the messages
    // a second time.
    isScreenActive = false;
    services.sync.clearLatestDeviceData();
    logLine(name, "sendConnectionMessage called");
    sendLine(toLine(UsbConnectionData{"updateConnection", "UsbConnectedData", true}));
    logLine(name, "✅ UsbConnectedData sent");
    sendLine(toLine(BluetoothConnectionData{"updateConnection", "BluetoothConnectedData", true}));
    logLine(name, "✅ BluetoothConnectedData sent");
    // The next screen comes 400 ms after the messages were handed over. This step doesn't ask
    // isScreenActive, which is already false here.
    departure = services.clock.after(pauseAfterMessages, services.main,
                                     [this] { services.navigation.push(ScreenType::bluetoothScan); });
}

void UsbScanScreen::sendLine(const QByteArray &text) {
    logLine("#####-----UsbCentralManager----📤 Sending message: ", loggable(text));
    services.link.usbManager.sendLine(text);
}

void UsbScanScreen::goBack() {
    // Shares its timer member with the step forward, so the screen holds one departure at a time.
    departure = services.clock.after(returnTime, services.main, [this] { services.navigation.pop(); });
}
