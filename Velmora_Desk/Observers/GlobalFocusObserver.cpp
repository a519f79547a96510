/*
 * Works out which application is in front and whether it takes text, and sends that to the device
 * when it changes. Changes of application or text focus, clicks and a timer all end in
 * checkFrontmostFocus, which compares with what was last reported, and report then matches the
 * application to the user's own and drops a repeated payload. Losses of focus or window are held
 * back until isConfirmed finds that they have lasted.
 */
#include "Observers/GlobalFocusObserver.h"

#include "Base/Log.h"
#include "Base/Names.h"
#include "Base/Text.h"
#include "Platform/Programs/InstalledApplications.h"

#include <QRegularExpression>
#include <QSet>

namespace {

constexpr auto tag = "#####-----GlobalFocusObserver----";

// Without white space, "Visual Studio" and "VisualStudio" become the same key.
QString normalized(const QString &name) { return foldedName(name).remove(QRegularExpression("\\s+")); }

} // namespace

GlobalFocusObserver::GlobalFocusObserver(DataCentralManager &hub, Clock &clock, Queue &main,
                                         const AppConstants &constants, ApplicationDBManager &userApplications,
                                         RunningApplications &running, TextFocus &textFocus, PointerWatcher &pointer)
    : hub(hub), clock(clock), main(main), constants(constants), userApplications(userApplications), running(running),
      textFocus(textFocus), pointer(pointer) {}

void GlobalFocusObserver::startMonitoring() {
    const auto check = [this] { checkFrontmostFocus(); };
    applicationChanges = running.changes.add(main, check);
    focusChanges = textFocus.changes.add(main, check);
    clicks = pointer.leftClicks.add(main, [this] { handleGlobalLeftClick(); });
    // The application already in front may cause no change, so one check is made unasked.
    nextCheck = clock.after(150ms, main, check);
}

// Both steps are needed: the flag gets an unchanged focus past checkFrontmostFocus, and the empty
// payload gets it past the comparison in report. Before startMonitoring they only take effect at
// the first check.
void GlobalFocusObserver::tellAnew() {
    lastPayloadSent.clear();
    forceResendForSameFocus = true;
    if (applicationChanges.isActive())
        checkFrontmostFocus();
}

void GlobalFocusObserver::checkFrontmostFocus() {
    std::optional<RunningApplication> front = running.frontmost();
    if (front && std::exchange(lastFront, *front) != *front) // also another window of the same program
        textFocus.ask(front->processId);
    // Nothing is recorded for the calculator, so going back from it to the same application with
    // the same focus sends nothing.
    if (!front || front->isCalculator())
        return;
    if (front->name.isEmpty())
        front->name = "Unknown";
    if (!front->hasVisibleWindow)
        return noteLostWindow(*front);
    // The window is there, so a later loss has to be timed from its own beginning.
    pendingWindowLost.reset();

    // Most terminals tell nothing, or not what they are.
    const std::optional<bool> isInText = front->isTerminal() ? true : textFocus.isIn(front->processId);
    if (!isInText) // the observer answers later, with a change
        return;
    const bool takesText = heldFocusState(*front, *isInText);
    // While heldFocusState still holds a lost focus, it returns the old state, and the check
    // normally ends here.
    if (front->identifier == lastApplication && takesText == lastFocusState && !forceResendForSameFocus)
        return;
    lastApplication = front->identifier;
    lastFocusState = takesText;
    forceResendForSameFocus = false;
    report(*front, takesText);
}

// A click may be meant for what has the focus already: the device then gets what has changed since it was last told.
void GlobalFocusObserver::handleGlobalLeftClick() {
    // Measured from the last click that was handled: of clicks at 0, 100 and 200 ms, the second is
    // dropped and the third counts.
    if (lastClickTime && clock.elapsed() - *lastClickTime <= 150ms)
        return;
    lastClickTime = clock.elapsed();
    // This only lifts the comparison in checkFrontmostFocus; report still drops a payload equal to
    // the last.
    forceResendForSameFocus = true;
    textFocus.ask(lastFront.processId);
    checkFrontmostFocus();
}

// The device's keyboard opens at once, and closes only when the focus has not come back for a while.
bool GlobalFocusObserver::heldFocusState(const RunningApplication &front, bool takesText) {
    // Only the step from text to no text within one application is held back. Gaining the focus,
    // changing the application or having no earlier state takes effect at once and ends a running
    // hold.
    if (takesText || lastFocusState != true || lastApplication != front.identifier) {
        pendingUnfocus.reset();
        return takesText;
    }
    if (!pendingUnfocus)
        logLine(tag, "🟡 Holding openKeyboard=true until unfocus is stable for ", front.name);
    // If the focus goes at 2000 ms, true is returned until 2550 ms; if it returns before that, the
    // device never learns of the gap.
    if (!isConfirmed(pendingUnfocus, front, 550ms))
        return true;
    pendingUnfocus.reset();
    logLine(tag, "🔴 Confirmed text focus lost for ", front.name);
    return false;
}

// The device keeps what it shows; the application is reported anew when it has a window again.
void GlobalFocusObserver::noteLostWindow(const RunningApplication &front) {
    if (!isConfirmed(pendingWindowLost, front, 600ms) || lastApplication == front.identifier)
        return;
    logLine("🕳️ ", front.name, " is minimized or closed");
    lastApplication = front.identifier;
    // An unset state equals neither true nor false, so the check finds a difference once the
    // window is back.
    lastFocusState.reset();
}

bool GlobalFocusObserver::isConfirmed(std::optional<Loss> &loss, const RunningApplication &front,
                                      Clock::Duration hold) {
    // A loss seen for the first time, or for another application, starts the time anew and sets
    // the timer. Later calls for the same loss leave both alone, so frequent changes can't put the
    // confirmation off.
    if (!loss || loss->application != front.identifier) {
        loss = {front.identifier, clock.elapsed()};
        nextCheck = clock.after(hold, main, [this] { checkFrontmostFocus(); });
    }
    return clock.elapsed() - loss->since >= hold;
}

// Without a match the device gets id 0, the program's own name and no shortcuts; without a current
// user, user id 0.
void GlobalFocusObserver::report(const RunningApplication &front, bool takesText) {
    const auto application = matchApplication(front);
    const QByteArray payload = toLine(CurrentApplicationDataModel{
        .method = "trigger",
        .dataType = "ApplicationCurrentData",
        .applicationCurrentData = {{.userId = constants.currentUserId().value_or(0),
                                    .applicationId = application ? application->id : 0,
                                    .applicationName = application ? application->name : front.name,
                                    .openShortcut = application.has_value(),
                                    .openKeyboard = takesText}}});
    if (payload == lastPayloadSent)
        return logLine(tag, "⏭️ Skipping duplicate ApplicationCurrentData");
    lastPayloadSent = payload;
    logLine(tag, "✅ Sending JSON: ", payload);
    hub.sendDataToDevice(payload);
}

// Which of the user's applications is in front. Its desktop entry decides, or its name if it has none.
std::optional<ApplicationData> GlobalFocusObserver::matchApplication(const RunningApplication &front) const {
    QSet<qint64> ids;
    if (const auto user = userApplications.fetchApplications(constants.currentUserId().value_or(0)))
        for (const ApplicationDB &application : user->applications)
            ids += application.applicationId;

    QMap<QString, ApplicationData> byName;
    for (const auto *list : {&constants.installedApps, &constants.allSystemInstalledApp}) {
        for (const ApplicationData &application : *list) {
            // Ids below 1000 count only in installedApps, the others only in
            // allSystemInstalledApp: 42 is looked for in the first list, 1500 in the second.
            const bool isUsers =
                ids.contains(application.id) && (list == &constants.installedApps) == (application.id < 1000);
            // The same desktop entry settles it even when the application isn't one of the user's:
            // the answer is then none, and no similar name is tried.
            if (!application.iconPath.isEmpty() && entryIdentifier(application.iconPath) == front.identifier)
                return isUsers ? std::optional(application) : std::nullopt;
            if (isUsers)
                byName.insert(normalized(application.name), application);
        }
    }
    // A program with an entry that matched nothing must not be taken for another one by its name.
    if (front.hasEntry)
        return std::nullopt;
    if (const auto same = byName.constFind(normalized(front.name)); same != byName.constEnd())
        return *same;
    // Reached only when no name is the same; the first similar one in the order of the normalized
    // names is taken.
    const auto alike = std::ranges::find_if(
        byName, [&](const ApplicationData &application) { return areAlike(application.name, front.name); });
    return alike == byName.end() ? std::nullopt : std::optional(*alike);
}
