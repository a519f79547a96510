#include "Input/RapidActionRunner.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Input/ApplicationResolution.h"
#include "Input/DeviceNumber.h"
#include "Input/KeyShortcuts.h"
#include "Input/LinkFinder.h"
#include "Input/RapidTaskValidation.h"
#include "Models/ActionShortcuts.h"
#include "Models/SystemFunctions.h"

#include <QRegularExpression>

namespace {

constexpr auto longestDelayAfterOpening = 800ms;
// A program that starts may be late, but then must not get the text twice.
constexpr auto lateFetchingTime = 2s;
// Some take no text, and are always busy. One that has taken long to show its window may take long for the rest, too.
constexpr int fewestAttempts = 3, mostAttempts = 8;
constexpr auto startTimeForAnother = 1s;
constexpr auto closingTime = 1s;
// So long may a page take to show its text field.
constexpr auto longestLoading = 10s;

// The web chat assistant's site.
constexpr const char *chatHosts[] = {"chatgpt.com", "chat.openai.com"};

const QStringList browserApplicationNames = {
    "google chrome", "chrome", "google chrome canary", "safari", "microsoft edge", "edge", "firefox",
    "arc",           "opera",  "brave browser",        "brave"};

QString valueOf(const RapidActionSequenceModel &action) {
    const ActionShortcuts forms =
        deriveActionShortcuts(action.ActionType, action.ActionShortcut, action.ActionShortcutWindows);
    return forms.mac.isEmpty() ? forms.windows : forms.mac;
}

bool isPaste(const RapidActionSequenceModel &action) {
    return action.ActionType != RapidSection::texts && SystemActions::isPasting(valueOf(action));
}

} // namespace

void RapidActionRunner::runRapidActions(const QList<RapidActionSequenceModel> &actions,
                                        std::function<void(const QString &)> stopped) {
    worker.post([this, actions, stopped] {
        if (const QString problem = run(actions); !problem.isEmpty())
            stopped(problem);
    });
}

// Returns why the task stopped before its end; empty when it didn't.
QString RapidActionRunner::run(QList<RapidActionSequenceModel> actions) {
    sortByPosition(actions);
    Run run;
    for (auto action = actions.constBegin(); action != actions.constEnd(); ++action) {
        if (!worker.pause(0ms)) // the program ends
            return {};
        run.pastesLater = std::any_of(action + 1, actions.constEnd(), isPaste);
        runAction(*action, run);
        if (!run.problem.isEmpty())
            return run.problem;
    }
    awaitOpening(run); // the next task may begin with a key
    return {};
}

void RapidActionRunner::runAction(const RapidActionSequenceModel &action, Run &run) {
    const QString name = action.ActionName.trimmed(), type = action.ActionType;
    const QString value = valueOf(action);
    if (type != RapidSection::delays)
        run.capNextDelay = false;

    if (type == RapidSection::applications) {
        const QString application = value.isEmpty() ? applicationNameFromActionName(name) : value;
        if (application.isEmpty())
            logLine("Skipping application action because app name is empty");
        else
            openApplication(application, action, run);
    } else if (type == RapidSection::texts) {
        if (const auto link = linkIn(value))
            openLink(*link, action, run);
        else if (!value.isEmpty())
            paste(value, run);
    } else if (type == RapidSection::delays) {
        wait(value, run);
    } else if (type != RapidSection::macros && type != RapidSection::systemActions) {
        logLine("Unknown action type: ", type);
    } else {
        const bool pressesKeys = !system.pressesNoKeys(value), isForDesktop = system.isForDesktop(value);
        if (pressesKeys) {
            isForDesktop ? awaitOpening(run, true) : goToWindow(run);
            awaitStart(run); // nothing tells whether a shortcut has arrived in one that may still be starting
            run.problem = obstacle(run, isForDesktop);
        }
        if (!run.problem.isEmpty() || pressTabs(name, run.lastURL))
            return;
        if (pressesKeys) {
            run.opening.reset();
            run.application.reset();
        }
        if (type == RapidSection::systemActions || systemFunctionNamed(value))
            system.runSystemFunction(value, input);
        else if (value.isEmpty())
            logLine("Skipping macro action because shortcut is empty");
        else
            postKeyShortcut(input, value);
        if (pressesKeys)
            awaitKeys();
    }
}

// Until the program in front has done what they ask, and a window that they open has the keyboard. False when the
// program ends.
bool RapidActionRunner::awaitKeys() {
    return worker.await([&](Queue::Job done) { input.afterKeys(std::move(done)); });
}

void RapidActionRunner::openApplication(const QString &name, const RapidActionSequenceModel &action, Run &run) {
    awaitOpening(run);
    run = {.applicationGone = notAvailableHere(action), .hasBegun = true, .capNextDelay = true, .lastURL = run.lastURL};
    const auto installed = launcher.resolve(name);
    run.opening = installed ? launcher.begin(*installed) : std::nullopt;
    if (!run.opening)
        run.problem = run.applicationGone;
    else if (isCalled(name, browserApplicationNames))
        run.browser = installed;
}

void RapidActionRunner::openLink(const QUrl &link, const RapidActionSequenceModel &action, Run &run) {
    awaitOpening(run);
    if (run.application && run.application->isBrowser() && !run.opening->launch.hasHandedOver())
        awaitStart(run); // a browser forgets the links that come until then
    logLine("🌐 Opening a link of ", link.toEncoded().size(), " characters");
    run.hasBegun = true;
    run.lastURL = link.toString();
    run.applicationGone = notAvailableHere(action);
    run.application.reset();
    run.opening = launcher.visit(link, run.browser);
    if (!run.opening)
        run.problem = run.applicationGone;
}

void RapidActionRunner::wait(const QString &seconds, Run &run) {
    const auto number = deviceNumber(seconds);
    if (!number)
        return logLine("Invalid delay");
    awaitOpening(run);
    if (opensPage(run))
        awaitStart(run); // the browser's window is there before the page
    const auto delay = std::chrono::duration_cast<Clock::Duration>(std::chrono::duration<double>(*number));
    const bool isCapped = std::exchange(run.capNextDelay, false);
    worker.pause(isCapped ? std::min<Clock::Duration>(delay, longestDelayAfterOpening) : delay);
}

// Presses Tab as often as the step's name says. False when the step isn't about Tab.
bool RapidActionRunner::pressTabs(const QString &actionName, const QString &lastURL) {
    auto count = guidedTabCount(actionName, lastURL);
    if (!count)
        count = parseTabRepeatCount(actionName);
    else if (actionName == "Instant Voice Search")
        logLine("▶️ Instant Voice Search — Tab press (1x)");
    else
        logLine("▶️ [t+0.00s] blind Tab press (", *count, "x), no confirmed AX label yet");
    for (int press = 0; press < count.value_or(0); ++press) {
        pressKeys(input, {KeyCodes::Tab});
        if (!awaitKeys())
            break;
    }
    return count.has_value();
}

// A program may show its window long before it takes keys, and lose those that come until then.
void RapidActionRunner::paste(const QString &text, Run &run) {
    logLine("📋 Pasting text: ", text.size(), " characters");
    goToWindow(run);
    const bool hasField = !opensPage(run) || awaitField(run);
    const auto startTime = run.opening ? run.opening->startTime : Clock::Duration(0);
    const int attempts = std::min(mostAttempts, fewestAttempts + int(startTime / startTimeForAnother));
    const RunningApplication program = run.application.value_or(launcher.front());
    QString question; // which only an answer closes, as when an office suite runs for the first time
    for (int attempt = 0; attempt < attempts && (attempt == 0 || launcher.isInFront(program)); ++attempt) {
        if (attempt > 0)
            passStartDialog(run);
        run.problem = obstacle(run);
        if (!run.problem.isEmpty())
            return;
        if (run.pastesLater)
            input.keepCopied();
        input.paste(text);
        if (!awaitKeys())
            return;
        question = launcher.front().question;
        if (!run.application && question.isEmpty()) // the person's own program may need no text
            return;
        const auto workBefore = program.processorTime();
        worker.await(lateFetchingTime, [&] { return input.hasFetchedText(); });
        run.takesKeys = input.hasFetchedText();
        if ((run.takesKeys && hasField) || !worker.pause(0ms))
            return;
        if (run.takesKeys || (attempt > 0 && launcher.front().question == question &&
                              program.hasRested(workBefore, lateFetchingTime).value_or(false)))
            break;
    }
    // Some pages take a text without a field, such as drawings and games.
    const char *const what = run.takesKeys        ? "' may not have taken the text."
                             : question.isEmpty() ? "' has not taken the text."
                                                  : "' is in the way.";
    run.problem = "Rapid task stopped: '" + (run.takesKeys || question.isEmpty() ? program.name : question) + what;
}

// What was opened last has to be there before the next step. Of a program that shows no window, only a step that needs
// one is told.
void RapidActionRunner::awaitOpening(Run &run, bool needsWindow) {
    if (!run.opening || run.application)
        return;
    run.application = launcher.awaitFront(*run.opening, needsWindow);
    run.takesKeys = false;
    if (run.application && run.application->isBrowser() && !opensPage(run))
        run.browser = run.opening->application;
}

// Keys are for the application that the task has opened, or else for the one in front. That is never this program: a
// task that was started in our window works in the one from which the person came.
void RapidActionRunner::goToWindow(Run &run) {
    awaitOpening(run, true);
    if (!std::exchange(run.hasBegun, true) && launcher.areWeInFront())
        launcher.leaveOurWindow();
}

void RapidActionRunner::awaitStart(Run &run) {
    if (!run.application || (run.takesKeys && opensPage(run)))
        return;
    if (!std::exchange(run.takesKeys, true)) {
        input.awaitRest();
        awaitKeys();
    }
    passStartDialog(run); // which may also have come right after a text
}

// A tip of the day, for example, would get the keys. The desktop leads past it, or else it is closed.
void RapidActionRunner::passStartDialog(const Run &run) {
    if (!run.application || !launcher.isInFront(*run.application)) // the person has gone elsewhere
        return;
    launcher.activate(*run.application);
    if (!launcher.isInDialog(*run.opening))
        return;
    pressKeys(input, {KeyCodes::Escape});
    worker.await(closingTime,
                 [&] { return launcher.isInFront(*run.application) && !launcher.isInDialog(*run.opening); });
}

// A browser fetches each text, also when its page has no field for it yet. False when none has come; true where nothing
// tells.
bool RapidActionRunner::awaitField(Run &run) {
    awaitStart(run); // the page before may still have one
    const qint64 process = run.application ? run.application->processId : 0;
    return !textFocus.knows(process) ||
           worker.await(longestLoading, [&] { return textFocus.isIn(process).value_or(false); });
}

// Why no key may be pressed now; empty when it may.
QString RapidActionRunner::obstacle(const Run &run, bool isForDesktop) const {
    if (run.opening && !(run.application && launcher.isInFront(*run.application)))
        return run.applicationGone;
    return launcher.areWeInFront() && !isForDesktop ? "Rapid task stopped: nothing is typed into this program."
                                                    : QString();
}

void sortByPosition(QList<RapidActionSequenceModel> &actions) {
    std::ranges::stable_sort(actions, {}, [](const auto &action) { return action.PositionId.value_or(0); });
}

std::optional<int> parseTabRepeatCount(const QString &actionName) {
    static const QRegularExpression pattern(R"(^tab\s*\(x\s*(\d+)\)$)", QRegularExpression::CaseInsensitiveOption);
    bool isNumber;
    const int count = pattern.match(actionName.trimmed()).captured(1).toInt(&isNumber);
    return isNumber ? std::optional(count) : std::nullopt;
}

std::optional<int> guidedTabCount(const QString &actionName, const QString &lastURL) {
    if (actionName == "Instant Voice Search")
        return 1;
    if (actionName == "Activate AI Mode")
        return 3;
    if (actionName != "Voice Input")
        return std::nullopt;
    const auto isIn = [&](const char *host) { return lastURL.contains(QLatin1StringView(host), Qt::CaseInsensitive); };
    return std::any_of(std::begin(chatHosts), std::end(chatHosts), isIn) ? 2 : 3;
}
