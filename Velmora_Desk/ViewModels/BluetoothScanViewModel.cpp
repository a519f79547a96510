#include "ViewModels/BluetoothScanViewModel.h"

#include "Base/Log.h"

namespace {

constexpr auto name = "#####-----BluetoothScanViewModel----";
constexpr auto loadingPictureDelay = 3s;
constexpr Clock::Duration minimumBleGifDuration = 2s;
constexpr auto longestFinalTransition = 8s;

} // namespace

void BluetoothScanViewModel::resetPairingState(bool suppress) {
    cancelAllWorkItems();
    suppressAnimatedPairingUI = suppress;
    mouseImage = "mouse_paring";
    screenImage = "screen_paring";
    if (!suppress)
        loading = clock.after(loadingPictureDelay, main, [this] { mouseImage = "Loading.gif"; });
}

void BluetoothScanViewModel::cancelAllWorkItems() {
    for (Timer *timer : {&loading, &finalTransitionTimeout, &syncLoadingTimeout, &postBleAction})
        timer->cancel();
    endFinalTransition();
    showHelloScreen = false;
    showLoadingScreen = false;
}

void BluetoothScanViewModel::cancelPendingTransitions() {
    for (Timer *timer : {&finalTransitionTimeout, &syncLoadingTimeout, &postBleAction})
        timer->cancel();
    showBlescanGif = false;
    showHelloScreen = false;
    showLoadingScreen = true;
}

void BluetoothScanViewModel::beginFinalTransition() {
    if (isInFinalTransition || suppressAnimatedPairingUI)
        return;
    isInFinalTransition = true;
    showBlescanGif = true;
    bleGifStartedAt = clock.elapsed();
    finalTransitionTimeout = clock.after(longestFinalTransition, main, [this] {
        if (!isInFinalTransition || !showBlescanGif)
            return;
        logLine(name, "⏰ Final transition timed out — restoring scan UI");
        endFinalTransition();
    });
}

void BluetoothScanViewModel::endFinalTransition() {
    showBlescanGif = false;
    isInFinalTransition = false;
}

void BluetoothScanViewModel::schedulePostBleAction(std::function<void()> action) {
    finalTransitionTimeout.cancel();
    if (!showBlescanGif) {
        postBleAction.cancel();
        logLine("else-----ation-----repeatloop---");
        action();
        return;
    }
    const Clock::Duration rest = bleGifStartedAt + minimumBleGifDuration - clock.elapsed();
    postBleAction = clock.after(rest, main, [this, action = std::move(action)] {
        action();
        endFinalTransition();
    });
}

void BluetoothScanViewModel::scheduleSyncLoadingTimeout(bool restoreHelloOnTimeout, Clock::Duration delay) {
    showHelloScreen = false;
    showLoadingScreen = true;
    syncLoadingTimeout = clock.after(delay, main, [this, restoreHelloOnTimeout] {
        if (!showLoadingScreen)
            return;
        if (!restoreHelloOnTimeout) {
            logLine(name, "⏰ Sync loading timed out — keeping loader visible");
            return;
        }
        logLine(name, "⏰ Sync loading timed out — restoring Hello screen");
        showLoadingScreen = false;
        showHelloScreen = true;
    });
}
