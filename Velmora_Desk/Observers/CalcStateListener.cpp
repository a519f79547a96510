/*
 * Compares snapshots of the calculator to find out when it opens or closes for the person. Each
 * change in the running applications makes compare take a new snapshot with look, and tell sends
 * the resulting state unless the device has it already. A start without focus is reported later,
 * by a timer.
 */
#include "Observers/CalcStateListener.h"

#include "Base/Log.h"
#include "Models/DeviceState.h"

CalcStateListener::CalcStateListener(DataCentralManager &hub, Clock &clock, Queue &main, RunningApplications &running)
    : hub(hub), clock(clock), main(main), running(running) {}

void CalcStateListener::start() {
    if (changes.isActive())
        return;
    // The snapshot comes before the subscription, so that the first change has something to be
    // compared with.
    last = look();
    logLine("[CalcListener] Started — running=", last.isRunning, " | focused=", last.hasFocus,
            " | minimized=", last.isMinimized);
    changes = running.changes.add(main, [this] { compare(); });
}

void CalcStateListener::stop() {
    changes.cancel();
    launch.cancel();
    logLine("[CalcListener] Stopped");
}

CalcStateListener::Calculator CalcStateListener::look() const {
    // In a Wayland session only the one in front may be known.
    if (const auto front = running.frontmost(); front && front->isCalculator())
        return {true, true, !front->hasVisibleWindow};
    for (const RunningApplication &application : running.all())
        if (application.isCalculator())
            return {true, false, !application.hasVisibleWindow};
    return {};
}

void CalcStateListener::compare() {
    // The order decides which event is named. A focused calculator that is minimized may lose its
    // focus in the same step: that counts as minimized, not as unfocused, and is "closed" either
    // way.
    const Calculator before = std::exchange(last, look());
    if (before.isRunning && !last.isRunning)
        tell("EXITED", "closed");
    else if (!before.hasFocus && last.hasFocus)
        tell("FOCUSED", "open");
    else if (!before.isMinimized && last.isMinimized)
        tell("HIDDEN/MINIMIZED", "closed");
    else if (before.hasFocus && !last.hasFocus)
        tell("UNFOCUSED", "closed");

    // A calculator that has just started counts as open: it gets a moment to come to the front.
    if (!before.isRunning && last.isRunning)
        launch = clock.after(600ms, main, [this] {
            if (last.isRunning && !last.hasFocus)
                tell("LAUNCHED", "open");
        });
}

void CalcStateListener::tell(const char *event, const char *state) {
    logLine("[CalcListener] ", event, " → ", state);
    // With nobody to receive it, the last state is forgotten, so that the next device is told even
    // if the state is the same.
    if (!hub.hasReceiver())
        return lastSent.clear();
    // Several events share a state: a calculator that loses the focus and then exits sends
    // "closed" once.
    if (lastSent == state)
        return;
    lastSent = state;
    hub.send(CalcState{.dataType = "calcState", .method = "update", .state = state});
    logLine("[CalcListener] Sent calcState: ", state);
}
