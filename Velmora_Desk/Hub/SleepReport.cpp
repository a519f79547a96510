/*
 * Sets a flag at once when the device says that it sleeps, but changes the screen only after 6
 * seconds of it. take() drops a repeated value, which would otherwise start the wait anew, then
 * sets the flags and starts or cancels the timer. At its end, confirm() asks the flag again before
 * it interrupts the navigation.
 */
#include "Hub/SleepReport.h"

#include "Base/Log.h"
#include "Models/DeviceState.h"

namespace {

constexpr auto name = "#####----SleepModeData----";
constexpr auto confirmationDelay = 6s;

} // namespace

SleepReport::SleepReport(DataCentralManager &hub, AppConstants &constants, NavigationManager &navigation, Clock &clock,
                         Queue &main)
    : constants(constants), navigation(navigation), clock(clock), main(main) {
    hub.onMain("SleepModeData", [this](const Message &message) {
        if (const auto report = message.read<SleepModeDataModel>("#####----SleepModeData----❌ SleepMode decode error:"))
            take(report->sleepMode);
    });
}

void SleepReport::take(bool sleeps) {
    logLine(name, "sleepMode----", sleeps);
    if (constants.sleepMode == sleeps) {
        logLine(name, "⚠️ Same sleepMode value, ignoring");
        return;
    }
    constants.sleepMode = sleeps;
    constants.isSleepModeFlowActive = sleeps;
    if (sleeps) {
        confirmation = clock.after(confirmationDelay, main, [this] { confirm(); });
    } else {
        logLine(name, "🔁 Received FALSE, cancelling pending action");
        confirmation.cancel();
    }
}

// The flag is shared through AppConstants, so the cancelled timer in take() isn't the only thing
// to rely on.
void SleepReport::confirm() {
    if (constants.sleepMode) {
        logLine(name, "✅ Confirmed sleepMode TRUE after 6 sec");
        navigation.interrupt(ScreenType::sleepModeView);
    } else {
        logLine(name, "❌ sleepMode changed to false within 6 sec, skipping action");
    }
}
