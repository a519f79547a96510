#include "Input/AppSwitcher.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Input/KeyShortcuts.h"

namespace {

constexpr auto repeatDelay = 500ms;
constexpr auto repeatInterval = 120ms;

} // namespace

void AppSwitcher::holdCommand() {
    if (std::exchange(isCmdHeld, true))
        return;
    input.postKey(KeyCodes::Command, true);
    logLine("⌘ Cmd DOWN");
}

void AppSwitcher::releaseCommand() {
    repeatTimer.cancel();
    if (!std::exchange(isCmdHeld, false))
        return;
    input.postKey(KeyCodes::Command, false);
    logLine("⌘ Cmd UP");
}

void AppSwitcher::pressTab() {
    if (!isCmdHeld) {
        logLine("⇥ X2 alone → Tab");
        tapKey(input, KeyCodes::Tab, Modifiers());
        logLine("⇥ Plain Tab tapped");
        return;
    }
    tapTab();
    repeatTimer = clock.after(repeatDelay, main,
                              [this] { repeatTimer = clock.every(repeatInterval, main, [this] { tapTab(); }); });
}

void AppSwitcher::releaseTab() {
    repeatTimer.cancel();
    logLine("⇥ X2 released — Tab repeat stopped.");
}

void AppSwitcher::tapTab() {
    tapKey(input, KeyCodes::Tab, Modifier::Command);
    logLine("⇥ Tab tapped (Cmd held) — cycled to next app");
}
