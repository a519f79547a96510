#include "ViewModels/UsbScanViewModel.h"

#include "Base/Log.h"

namespace {

constexpr auto name = "#####-----UsbScanViewModel----";
constexpr int maxRetries = 5;
constexpr auto retryInterval = 2s;

} // namespace

UsbScanViewModel::UsbScanViewModel(UsbCentralManager &usbCentral, Clock &clock, Queue &main)
    : usbCentral(usbCentral), clock(clock), main(main) {
    connect(&usbCentral, &UsbCentralManager::isSleepingOrLockedChanged, this, [this](bool isSleepingOrLocked) {
        if (isSleepingOrLocked || !wasRefused)
            return;
        retry.cancel();
        startConnection();
    });
}

void UsbScanViewModel::startConnection() {
    if (usbCentral.isConnected()) {
        logLine(name, "⏭️ startConnection skipped — USB/AOA session already connected");
    } else if (retry.isActive()) {
        logLine(name, "⏭️ startConnection skipped — retry loop already active");
    } else {
        retryCount = 0;
        attemptConnection();
    }
}

void UsbScanViewModel::attemptConnection() {
    const int attempt = retryCount + 1;
    logLine(name, " startConnection attempt ", attempt, "/", maxRetries);
    const bool isGranted = usbCentral.requestServerStart("UsbScanViewModel.attempt " + QString::number(attempt));
    logLine(name, " requestConnection returned: ", isGranted);
    wasRefused = !isGranted;
    if (wasRefused)
        retry = clock.after(retryInterval, main, [this] { retryIfNeeded(); });
}

void UsbScanViewModel::retryIfNeeded() {
    if (usbCentral.isConnected())
        return;
    if (retryCount == maxRetries) {
        Q_EMIT gaveUp();
        return;
    }
    ++retryCount;
    attemptConnection();
}
