#pragma once

#include "Base/Clock.h"
#include "State/Published.h"

// What covers the first-connection screen, and for how long. Main thread only.
class BluetoothScanViewModel : public QObject {
    Q_OBJECT

    // The names of the pictures of the device while it is looked for.
    PUBLISHED(QString, mouseImage, "mouse_paring")
    PUBLISHED(QString, screenImage, "screen_paring")

    // Which of the two covers the screen, if any.
    PUBLISHED(bool, showHelloScreen, false)
    PUBLISHED(bool, showLoadingScreen, false)

    // A new device has been found. This stage precedes the greeting and lasts two seconds at least.
    PUBLISHED(bool, showBlescanGif, false)
    PUBLISHED(bool, isInFinalTransition, false)

public:
    BluetoothScanViewModel(Clock &clock, Queue &main) : clock(clock), main(main) {}

    // While set, this stage is left out.
    bool suppressAnimatedPairingUI = false;

    void resetPairingState(bool suppressAnimatedPairingUI);
    void cancelAllWorkItems();

    // Covers the screen until more is known of the device.
    void cancelPendingTransitions();

    void beginFinalTransition();
    // Runs `action` when the stage has lasted long enough, and ends it; at once when there is none.
    void schedulePostBleAction(std::function<void()> action);

    // Covers the screen for a sync. One that takes longer than `delay` may give way to the greeting.
    void scheduleSyncLoadingTimeout(bool restoreHelloOnTimeout, Clock::Duration delay);

private:
    void endFinalTransition();

    Clock &clock;
    Queue &main;
    Clock::Duration bleGifStartedAt{0};
    Timer loading, finalTransitionTimeout, syncLoadingTimeout, postBleAction;
};
