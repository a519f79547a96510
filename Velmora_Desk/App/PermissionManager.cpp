/*
 * Finds out whether input and automation are allowed, and tells the others through one signal,
 * `changed`. Input is read directly every two seconds; automation is asked about on a worker, one
 * question at a time, and the answer is handled on the main thread. check() settles on the first
 * answer, while the login path repeats failed questions before it settles. After that, poll() goes
 * on asking while automation is lacking, so a settled refusal can still turn into a grant.
 */
#include "App/PermissionManager.h"

#include "Base/Log.h"

namespace {

constexpr auto name = "##### PermissionManager — ";
constexpr auto loginDelay = 2s;
constexpr auto loginRetryInterval = 3s;
// The first attempt comes after 2s and the others 3s apart, so giving up takes 2 + 19 * 3 = 59s,
// plus the time that the answers themselves need.
constexpr int loginMostAttempts = 20;
constexpr auto pollInterval = 2s;
constexpr int pollsPerAutomationCheck = 3;
const QString goesOnInWayland = Preferences::ofTheComputer + "goesOnInWayland";

} // namespace

PermissionManager::PermissionManager(Permissions &permissions, Preferences &preferences, Clock &clock, Queue &main)
    : permissions(permissions), preferences(preferences), clock(clock), main(main),
      accessibility(permissions.canControlInput()), worker("permissions") {
    logLine("Accessibility Permission Check: ", accessibility);
    polling = clock.every(pollInterval, main, [this] { poll(); });
}

// An open offer suspends the stored choice without erasing it, so that choice counts again after a
// restart.
bool PermissionManager::hasEnoughInput() const {
    return accessibility || (isWayland() && !isOffered && preferences.value<bool>(goesOnInWayland));
}

void PermissionManager::check() {
    if (initialCheckDone)
        return;
    ask([this](Permissions::Automation result) {
        if (initialCheckDone)
            return;
        // Comes before settleOn(): the offer suspends the choice to go on without input, which
        // could otherwise make isComplete() true at once and start the screens.
        offerInput();
        settleOn(result.answer);
    });
}

void PermissionManager::offerInput() {
    if (hasAccessibility() || !canAskForInput())
        return;
    isOffered = true;
    Q_EMIT changed();
}

void PermissionManager::scheduleLoginCheck() {
    logLine(name, "login Automation check scheduled in ", double(loginDelay / 1s), "s");
    loginAttempts = 0;
    loginCheck = clock.after(loginDelay, main, [this] { askAtLogin(); });
}

void PermissionManager::openSettings(const QString &name) {
    Q_EMIT settingsRequested();
    logLine("Opened ", name, " Settings");
}

void PermissionManager::goOnInWayland() {
    preferences.setValue(goesOnInWayland, true);
    isOffered = false;
    Q_EMIT changed();
}

void PermissionManager::askAtLogin() {
    if (initialCheckDone) {
        logLine(name, "login check skipped, already resolved");
        return;
    }
    ask([this](Permissions::Automation result) {
        if (initialCheckDone)
            return;
        ++loginAttempts;
        switch (result.answer) {
        case Permissions::Automation::Granted:
            logLine(name, "login Automation check: GRANTED (attempt ", loginAttempts, ")");
            return settleOn(result.answer);
        case Permissions::Automation::Denied:
            logLine(name, "login Automation check: DENIED");
            return settleOn(result.answer);
        case Permissions::Automation::NoBus:
            logLine(name, "there is no session bus");
            return settleOn(result.answer);
        case Permissions::Automation::Failed:
            if (loginAttempts == loginMostAttempts) {
                logLine(name, "login Automation check gave up after ", loginMostAttempts, " attempts");
                return settleOn(result.answer);
            }
            logLine(name, "System Events not ready (code ", result.code, "), retry ", loginAttempts, "/",
                    loginMostAttempts);
            loginCheck = clock.after(loginRetryInterval, main, [this] { askAtLogin(); });
        }
    });
}

// `take` gets the answer on the main thread. While one question is open, another is dropped.
void PermissionManager::ask(std::function<void(Permissions::Automation)> take) {
    // A dropped question never calls its `take`, so a caller can't count on being answered.
    if (std::exchange(asking, true))
        return;
    worker.post([this, take = std::move(take)] {
        const Permissions::Automation result = permissions.canAutomate();
        const Permissions::Question possible = permissions.questionForInput();
        main.post([this, take, result, possible] {
            // `asking` and `question` are touched on the main thread only, so they need no lock.
            // The new `question` is in place before `take` runs, because offerInput() depends on
            // it.
            asking = false;
            if (std::exchange(question, possible) != possible)
                Q_EMIT changed();
            take(result);
        });
    });
}

void PermissionManager::settleOn(Permissions::Automation::Answer answer) {
    automation = answer == Permissions::Automation::Granted;
    isBusMissing = answer == Permissions::Automation::NoBus;
    initialCheckDone = true;
    Q_EMIT changed();
}

// A permission that is given while the program runs counts within seconds; so does the loss of input.
void PermissionManager::poll() {
    if (const bool now = permissions.canControlInput(); now != accessibility) {
        accessibility = now;
        logLine("Accessibility Permission Check: ", accessibility);
        Q_EMIT changed();
    }
    // With enough input only automation can be lacking. Without it, asking again is of use only
    // under Wayland, where ask() also finds out whether the desktop can put the question to the
    // person by now.
    const bool isUnanswered = hasEnoughInput() ? !automation : isWayland() && !canAskForInput();
    // The count goes up first, in every poll, so a question can come only with every third one, 6s
    // apart.
    if (++polls % pollsPerAutomationCheck != 0 || !initialCheckDone || !isUnanswered)
        return;
    ask([this](Permissions::Automation result) {
        if (result.answer != Permissions::Automation::Granted || automation)
            return;
        logLine(name, "Automation granted (periodic re-check)");
        automation = true;
        Q_EMIT changed();
    });
}
