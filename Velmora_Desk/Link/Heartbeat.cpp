/*
 * Runs two separate timers, one that repeats the beat and one that is set anew at a check for
 * whatever is left of the allowed silence; a running transfer holds off both.
 */
#include "Link/Heartbeat.h"

#include "Base/Log.h"

namespace {

constexpr auto name = "#####-----UsbConnectionManager----";
constexpr auto period = 2s;
constexpr Clock::Duration longestSilence = 10s;

} // namespace

void Heartbeat::start() {
    beat();
    beats = clock.every(period, queue, [this] { beat(); });
}

void Heartbeat::stop() {
    beats.cancel();
    silence.cancel();
}

void Heartbeat::beat() {
    if (!actions.isTransferring())
        return actions.beat();
    logLine(name, "⏸️ Host heartbeat skipped — image/audio operation active");
    noteActivity();
}

void Heartbeat::watch() {
    if (actions.isTransferring()) {
        logLine(name, "⏸️ Heartbeat timeout check skipped — image/audio operation active");
        noteActivity();
    }
    // Last activity at 3 s and a check at 10 s leave 3 s, so the next check comes at 13 s.
    const Clock::Duration left = lastActivity.load() + longestSilence - clock.elapsed();
    if (left > 0s)
        silence = clock.after(left, queue, [this] { watch(); });
    else
        actions.timeOut();
}
