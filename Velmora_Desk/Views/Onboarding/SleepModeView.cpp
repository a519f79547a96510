/*
 * Waits while the device sleeps and brings the connection back when it can. Changes of the device
 * list, of the AOA state and of the connection status lead to startConnection, and isUSBConnecting
 * marks an attempt whose result is still open. A handshake or an acknowledging line then ends in
 * completeReconnect, which sends the connection messages, while a report that sleep is over goes
 * straight to navigateToSideMenu. Two flags, cleared by appear, let the messages go out and the
 * screen change once per stay, whichever sign comes first.
 */
#include "Views/Onboarding/SleepModeView.h"

#include "Base/Log.h"
#include "Link/ConnectedData.h"
#include "Models/DeviceState.h"

#include <algorithm>

namespace {

constexpr auto name = "#####-----SleepModeView----";
constexpr auto listSettlingTime = 300ms;

} // namespace

SleepModeView::SleepModeView(const ScreenServices &services)
    : services(services), usbScanViewModel(services.link, services.clock, services.main),
      monitor(services.main, services.usb) {
    const UsbConnectionManager *usb = &services.link.usbManager;
    connect(&monitor, &USBDeviceMonitor::devicesChanged, this, &SleepModeView::awaitDeviceList);
    connect(&services.usbMonitor, &USBMonitor::aoaConnectedChanged, this, &SleepModeView::handleAoaConnectedChange);
    connect(usb, &UsbConnectionManager::connectionStatusSubject, this, &SleepModeView::handleConnectionStatus);
    connect(usb, &UsbConnectionManager::androidHandshakeSubject, this, &SleepModeView::handleHandshake);
    connect(usb, &UsbConnectionManager::receivedDataSubject, this, &SleepModeView::handleReceivedLine);
    connect(&mouseWatcher, &MacHIDMouseWatcher::connectedMiceChanged, this, &SleepModeView::handleConnectedMiceChange);
    // An attempt that is given up has to clear the flag here. Otherwise handleDeviceListChange and
    // handleAoaConnectedChange would go on taking it for a running one and start nothing.
    connect(&usbScanViewModel, &UsbScanViewModel::gaveUp, this, [this] { isUSBConnecting = false; });
}

void SleepModeView::appear() {
    // The flags are cleared before anything below can start an attempt, since the handlers called
    // from here already read them.
    hasSentConnectionMessage = false;
    hasNavigatedToSideMenu = false;
    isUSBConnecting = false;
    services.constants.isSleepModeFlowActive = true;
    services.constants.usbAutoConnectScope = UsbAutoConnectScope::sleepMode;
    mouseWatcher.start();
    logLine("#####-----SleepModeView---onAppear---beginConnectionAttempts");
    logLine("#####-----SleepModeView---🟢 SleepModeView appeared");
    if (!hasCandidate()) {
        logLine(name, "🟠 Waiting for Android/AOA device to appear");
    } else if (!services.link.isConnected()) {
        logLine(name, "🟢 AOA candidate already present — starting reconnect");
        startConnection();
    }
    // The signal tells only of changes, so the present state goes through the same handler. While
    // an attempt begun above is still open, isUSBConnecting makes it return without starting
    // another.
    handleAoaConnectedChange(services.usbMonitor.aoaConnected());
    awaitDeviceList();
}

bool SleepModeView::hasCandidate() const { return std::ranges::any_of(monitor.devices(), isCandidate); }

void SleepModeView::startConnection() {
    // Set before the call, so that a result that comes during it can still clear the flag. Set
    // afterwards, it would cover that result up and block later attempts.
    isUSBConnecting = true;
    usbScanViewModel.startConnection();
}

void SleepModeView::awaitDeviceList() {
    // The list is looked at 300 ms after the change and not at once; handleDeviceListChange reads
    // it afresh then, so it judges what is plugged in at that moment.
    listChange = services.clock.after(listSettlingTime, services.main, [this] { handleDeviceListChange(); });
}

void SleepModeView::handleDeviceListChange() {
    logLine(name, "-🔄 USB list count: ", monitor.devices().size(), " devices");
    if (!hasCandidate()) {
        logLine(name, "-❌ No Android/AOA device");
    } else if (!isUSBConnecting && !services.link.isConnected()) {
        logLine(name, "-✅ Android/AOA device found — starting AOA connection");
        startConnection();
    }
}

void SleepModeView::handleAoaConnectedChange(bool aoaConnected) {
    logLine(name, "-AOA connected: ", aoaConnected);
    if (!aoaConnected || isUSBConnecting || services.link.isConnected())
        return;
    logLine(name, "-🔁 AOA re-detected — retrying connection");
    startConnection();
}

void SleepModeView::handleConnectionStatus(bool isConnected) {
    logLine(name, "-USB connectionStatus: ", isConnected);
    // Either value is a result, so the attempt is over. After a loss the next one starts here
    // without the settling time, provided that a candidate is still listed; if none is, a later
    // change of the list has to start it.
    isUSBConnecting = false;
    if (isConnected || !hasCandidate())
        return;
    logLine(name, "-🔄 USB session lost but AOA candidate remains — retrying");
    startConnection();
}

void SleepModeView::handleHandshake() {
    if (hasSentConnectionMessage) {
        logLine(name, "sendConnectionMessage already sent — ignoring duplicate");
        return;
    }
    logLine(name, "🤝 AOA Handshake received — sending connection message");
    completeReconnect("usbHandshakeReady");
}

// Earlier versions of the device's application shake hands with plain lines instead of JSON.
void SleepModeView::handleReceivedLine(const QByteArray &line) {
    logLine(name, "usbClient---Received Message: ", loggable(line));
    // The reply must go out before completeReconnect sends its messages. The return also keeps
    // this line from being read as a sleep report below.
    if (!hasSentConnectionMessage && line.contains("ANDROID-HANDSHAKE")) {
        logLine(name, "Legacy ANDROID-HANDSHAKE received");
        services.hub.sendDataToDevice("MAC-HANDSHAKE");
        completeReconnect("usbLegacyHandshake");
        return;
    }
    // An acknowledgement completes the reconnection without a MAC-HANDSHAKE. There is no return
    // here, so a line that also holds SleepModeData is still read as a report.
    if (!hasSentConnectionMessage && line.contains("ANDROID_CONNECTED_ACK"))
        completeReconnect("usbConnectedAck");
    if (line.contains("SleepModeData"))
        handleSleepModeData(line);
}

void SleepModeView::handleSleepModeData(const QByteArray &line) {
    // A line that can't be parsed is logged and changes nothing. A report with sleepMode true
    // keeps the screen where it is; only false leads away, and that way sends no connection
    // messages.
    QString error;
    const auto report = fromLine<SleepModeDataModel>(line, &error);
    if (!report)
        logLine(name, "SleepModeDataModel---Error: ", error);
    else if (!report->sleepMode)
        navigateToSideMenu("sleepModeFalseReceived");
}

void SleepModeView::completeReconnect(const char *reason) {
    // Set first, so that a handshake arriving while the messages are being sent counts as a
    // duplicate.
    hasSentConnectionMessage = true;
    services.hub.send(connectedData(services.constants.currentUser().has_value()));
    logLine("#####-----SleepModeView---✅ sendConnectionMessage sent");
    services.hub.send(SleepModeDataModel{"status", "SleepModeData", false});
    logLine("#####-----SleepModeView---✅ sendSleepModeData sent");
    navigateToSideMenu(reason);
}

void SleepModeView::navigateToSideMenu(const char *reason) {
    // The exchange sets the flag and gives its old value in one step: the first reason passes,
    // later ones are only logged.
    if (std::exchange(hasNavigatedToSideMenu, true)) {
        logLine(name, "⏭️ SideMenu navigation already completed — ignoring ", reason);
        return;
    }
    services.constants.sleepMode = false;
    services.constants.isSleepModeFlowActive = false;
    services.constants.isRecoveringToBluetoothScanAfterDisconnect = false;
    // The choice of screen rests on the default user in the table, whereas completeReconnect
    // reports the current user held in the constants.
    if (!defaultUserOf(services.tables.users.getAllUsers())) {
        logLine(name, "🔄 No profile yet — navigating to BluetoothScanScreen (", reason, ")");
        return services.navigation.replace(ScreenType::bluetoothScan);
    }
    logLine(name, "🏠 Navigating to SideMenuView after reconnect (", reason, ")");
    services.navigation.replace(ScreenType::sideMenuView);
}

// Only for the console: a mouse alone doesn't mean that the device is awake.
void SleepModeView::handleConnectedMiceChange() {
    const auto mice = mouseWatcher.connectedMice();
    logLine(name, "-🔄 Bluetooth list count: ", mice.size());
    logLine(name, "-🔄 Bluetooth Mouse isEmpty: ", mice.isEmpty());
}
