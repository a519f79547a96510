/*
 * Plays the greeting, then pushes the next onboarding screen, unless a recovery from a disconnect
 * is under way. Disappearing cancels that step.
 */
#include "Views/Onboarding/HelloScreen.h"

#include "Base/Log.h"

namespace {

constexpr auto introTime = 1800ms;

} // namespace

HelloScreen::HelloScreen(const ScreenServices &services)
    : HelloScreenAnimation(services.clock, services.main), services(services),
      recovery("HelloScreen", services, [&services] {
          // Gives a reason only while no user is stored, and null otherwise.
          return services.tables.users.getAllUsers().isEmpty() ? "🔄 Post-reset disconnect" : nullptr;
      }) {}

void HelloScreen::appear() {
    HelloScreenAnimation::appear();
    recovery.activate();
    // The lines start to fly off at 1500 ms, which leaves them 300 ms before this fires.
    advance = services.clock.after(introTime, services.main, [this] { advanceToOnboardingIndicator(); });
}

void HelloScreen::disappear() {
    recovery.deactivate();
    advance.cancel();
}

void HelloScreen::advanceToOnboardingIndicator() {
    if (services.constants.isRecoveringToBluetoothScanAfterDisconnect)
        logLine("#####-----HelloScreen----⏭️ Skipping onboarding advance during disconnect recovery");
    else
        services.navigation.push(ScreenType::onBoardIndicator);
}
