/*
 * Watches the wired link and the USB monitor, and leads an active screen back to the scan screen
 * when either reports a loss. Both signals and `activate` end in `recover`, which decides whether
 * to navigate. `hadActiveUsbConnection` remembers that there was something to lose, and
 * `isRecovering` keeps one loss from navigating twice.
 */
#include "ViewModels/DisconnectRecovery.h"

#include "Base/Log.h"

DisconnectRecovery::DisconnectRecovery(const char *screen, const ScreenServices &services, Excuse excuse)
    : name("#####-----" + QByteArray(screen) + "----"), services(services), excuse(std::move(excuse)),
      hadActiveUsbConnection(services.link.isConnected()) {
    connect(&services.link, &UsbCentralManager::isConnectedChanged, this,
            [this](bool isConnected) { handleLinkChange(isConnected, "usbManager.isConnected.false"); });
    connect(&services.usbMonitor, &USBMonitor::aoaConnectedChanged, this,
            [this](bool aoaConnected) { handleLinkChange(aoaConnected, "usbMonitor.aoaConnected.false"); });
}

void DisconnectRecovery::activate() {
    isScreenActive = true;
    isRecovering = false;
    const bool isConnected = services.link.isConnected();
    // A loss while the screen was inactive left the old flag set, since `recover` returned before
    // clearing it. It is made up for here.
    if (std::exchange(hadActiveUsbConnection, isConnected || services.usbMonitor.aoaConnected()) && !isConnected)
        recover("lost before the screen appeared");
}

void DisconnectRecovery::handleLinkChange(bool isThere, const char *reason) {
    if (isThere) {
        hadActiveUsbConnection = true;
        isRecovering = false;
    } else if (hadActiveUsbConnection || services.usbMonitor.aoaConnected()) {
        recover(reason);
    }
}

void DisconnectRecovery::recover(const QString &reason) {
    if (!isScreenActive)
        return;
    // Cleared even when an excuse follows, so one unplugging counts once: if the link goes first
    // and the monitor second, the second signal finds neither flag nor connection.
    hadActiveUsbConnection = false;
    const char *why = services.constants.isSleepModeFlowActive ? "🌙 Sleep mode active" : excuse();
    if (why) {
        logLine(name, why, " — skipping BluetoothScan recovery (", reason, ")");
        return;
    }
    // Stays set until a connection returns or the screen is activated again.
    if (std::exchange(isRecovering, true)) {
        logLine(name, "⏭️ Recovery navigation already in progress — ignoring ", reason);
        return;
    }
    services.constants.isRecoveringToBluetoothScanAfterDisconnect = true;
    services.constants.sleepMode = false;
    services.sync.clearLatestDeviceData();
    logLine(name, "🔄 Navigating to BluetoothScanScreen after disconnect (", reason, ")");
    services.navigation.interrupt(ScreenType::bluetoothScan);
}
