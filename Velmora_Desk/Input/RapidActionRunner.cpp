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
constexpr auto newTabTime = 620ms;
constexpr auto tabTime = 300ms;
// A program that starts may be late, but then must not get the text twice.
constexpr auto lateFetchingTime = 3s;
constexpr int mostAttempts = 8;

// The web chat assistant's site.
constexpr const char *chatHosts[] = {"chatgpt.com", "chat.openai.com"};

const QStringList browserApplicationNames = {
    "google chrome", "chrome", "google chrome canary", "safari", "microsoft edge", "edge", "firefox",
    "arc",           "opera",  "brave browser",        "brave"};

constexpr quint16 keyOf(char character) { return *KeyCodes::of(character); }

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
    for (const RapidActionSequenceModel &action : std::as_const(actions)) {
        if (!worker.pause(0ms)) // the program ends
            return {};
        runAction(action, run);
        if (!run.problem.isEmpty())
            break;
    }
    return run.problem;
}

void RapidActionRunner::runAction(const RapidActionSequenceModel &action, Run &run) {
    const QString name = action.ActionName.trimmed(), type = action.ActionType;
    const ActionShortcuts forms = deriveActionShortcuts(type, action.ActionShortcut, action.ActionShortcutWindows);
    const QString value = forms.mac.isEmpty() ? forms.windows : forms.mac;

    if (type == RapidSection::applications) {
        const QString application = value.isEmpty() ? applicationNameFromActionName(name) : value;
        if (application.isEmpty())
            logLine("Skipping application action because app name is empty");
        else
            openApplication(application, action, run);
    } else if (type == RapidSection::texts) {
        enterText(value, action, run);
    } else if (type == RapidSection::delays) {
        wait(value, run);
    } else if (type != RapidSection::macros && type != RapidSection::systemActions) {
        logLine("Unknown action type: ", type);
    } else {
        const bool pressesKeys = !system.pressesNoKeys(value);
        if (pressesKeys)
            awaitStart(run);
        if ((pressesKeys && !mayPressKeys(run)) || pressTabs(name, run.lastURL))
            return;
        if (pressesKeys)
            run.application.reset();
        if (type == RapidSection::systemActions || systemFunctionNamed(value))
            system.runSystemFunction(value);
        else if (value.isEmpty())
            logLine("Skipping macro action because shortcut is empty");
        else
            postKeyShortcut(input, value);
    }
}

void RapidActionRunner::openApplication(const QString &name, const RapidActionSequenceModel &action, Run &run) {
    run.hasBegun = true;
    run.applicationGone = notAvailableHere(action);
    run.application = launcher.openApplicationNamed(name);
    if (!run.application)
        run.problem = run.applicationGone;
    run.startingApplication = run.application ? run.application->name : QString();
    const bool isBrowser = isCalled(name, browserApplicationNames) ||
                           (run.application && run.application->categories.contains("WebBrowser"));
    run.browser = isBrowser ? run.application : std::nullopt;
    run.capNextDelay = true;
}

// Nothing tells whether a shortcut has arrived.
void RapidActionRunner::awaitStart(const Run &run) {
    if (!run.application || run.startingApplication.isEmpty())
        return;
    input.awaitRest();
    worker.await([&](Queue::Job done) { input.afterKeys(std::move(done)); });
    if (launcher.isInFront(*run.application))
        launcher.activate(*run.application); // past a dialog with which it has begun
}

// Keys are for the application that the task has opened, or else for the one in front. That is never this program: a
// task that was started in our window works in the one from which the person came.
bool RapidActionRunner::mayPressKeys(Run &run) {
    const bool isFirst = !std::exchange(run.hasBegun, true);
    if (run.application && !launcher.isInFront(*run.application))
        run.problem = run.applicationGone;
    else if (launcher.areWeInFront() && !(isFirst && launcher.leaveOurWindow()))
        run.problem = "Rapid task stopped: nothing is typed into this program.";
    return run.problem.isEmpty();
}

// A text that is a link is opened, every other one pasted.
void RapidActionRunner::enterText(const QString &text, const RapidActionSequenceModel &action, Run &run) {
    if (text.isEmpty())
        return;
    const auto link = linkIn(text);
    if (!link) {
        logLine("📋 Pasting text: ", text.size(), " characters");
        paste(text, run);
        return;
    }
    run.lastURL = text;
    if (run.browser)
        return openInNewTab(text, run);
    run.application.reset();
    run.hasBegun = true;
    if (const QString error = desktop.open(*link); !error.isEmpty()) {
        logLine("❌ Failed to open the link: ", error);
        run.problem = notAvailableHere(action);
    }
}

void RapidActionRunner::openInNewTab(const QString &text, Run &run) {
    launcher.activate(*run.browser);
    if (!mayPressKeys(run))
        return;
    logLine("🌐 Opening new tab and navigating to: ", text.size(), " characters");
    pressKeys(input, {KeyCodes::Command, keyOf('T')});
    // Not every browser leads to the address by itself.
    if (!worker.pause(newTabTime) || !paste(text, run, {KeyCodes::Command, keyOf('L')}))
        return;
    pressKeys(input, {KeyCodes::ForwardDelete}); // what the browser added to the address
    pressKeys(input, {KeyCodes::Return});
    run.capNextDelay = true;
}

void RapidActionRunner::wait(const QString &seconds, Run &run) {
    const auto number = deviceNumber(seconds);
    if (!number)
        return logLine("Invalid delay");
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
        if (!worker.pause(tabTime))
            break;
    }
    return count.has_value();
}

// A program may show its window long before it takes keys, and lose those that come until then.
bool RapidActionRunner::paste(const QString &text, Run &run, const QList<quint16> &before) {
    const quint32 window = input.frontWindow();
    for (int attempt = 0; attempt < mostAttempts; ++attempt) {
        if (!mayPressKeys(run))
            return false;
        if (attempt > 0 && run.application)
            launcher.activate(*run.application); // past a dialog with which it has begun
        else if (attempt > 0 && input.frontWindow() != window)
            break; // the person has gone on
        if (!before.isEmpty())
            pressKeys(input, before);
        input.paste(text);
        if (!worker.await([&](Queue::Job done) { input.afterKeys(std::move(done)); }))
            return false;
        if (run.startingApplication.isEmpty())
            return true;
        for (auto waited = 0ms; waited < lateFetchingTime && !input.hasFetchedText(); waited += 100ms)
            if (!worker.pause(100ms))
                return false;
        if (input.hasFetchedText()) {
            run.startingApplication.clear();
            return true;
        }
    }
    run.problem = "Rapid task stopped: '" + run.startingApplication + "' has not taken the text.";
    return false;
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
