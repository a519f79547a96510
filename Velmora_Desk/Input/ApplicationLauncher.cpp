#include "Input/ApplicationLauncher.h"

#include "Base/Log.h"
#include "Input/ApplicationResolution.h"

#include <QCoreApplication>

namespace {

constexpr auto longestLaunch = 30s;
constexpr auto longestActivation = 3s; // a window manager may refuse it
constexpr auto pollInterval = 100ms;
constexpr auto activationTime = 150ms;

// A Wayland session tells of most programs only while they are in front.
QList<RunningApplication> known(const RunningApplications &running) {
    QList<RunningApplication> known = running.all();
    if (const auto front = running.frontmost())
        known += *front;
    return known;
}

// A window may only say later whose it is.
bool isSame(const RunningApplication &one, const RunningApplication &other) {
    return one.identifier == other.identifier ||
           std::ranges::any_of(one.windows, [&](quint32 window) { return other.windows.contains(window); });
}

} // namespace

void ApplicationLauncher::open(const QString &name) {
    worker.post([this, name] {
        const auto application = resolve(name);
        if (!application)
            return;
        if (const auto open = find([&](const auto &other) { return other.identifier == application->identifier; }))
            running.activate(*open);
        else
            launch(*application);
    });
}

std::optional<RunningApplication> ApplicationLauncher::openApplicationNamed(const QString &name) {
    const auto application = resolve(name);
    if (!application)
        return std::nullopt;

    // Not every desktop tells of windows: there, an application is new when it comes to the front.
    const auto isNew = [before = known(running)](const RunningApplication &other) {
        return std::ranges::none_of(before, [&](const RunningApplication &one) {
            return other.windows.isEmpty() ? one.identifier == other.identifier
                                           : one.windows.contains(other.windows.last());
        });
    };
    // A program in a terminal has the terminal's window, and some others have one that doesn't tell whose it is. What
    // comes before that, such as a picture for the time of its start, is no ordinary window.
    const auto isOpened = [&](const RunningApplication &other) {
        if (other.identifier == application->identifier)
            return true;
        return !other.identifier.isEmpty() && other.hasVisibleWindow && isNew(other) &&
               (application->runsInTerminal ? other.isTerminal() : !other.hasEntry);
    };
    if (!find(isOpened) && !launch(*application))
        return std::nullopt;

    std::optional<RunningApplication> found;
    if (!await(longestLaunch, [&] { return (found = find(isOpened)).has_value(); })) {
        logLine("Timed out waiting for application ", application->name, " to launch.");
        return std::nullopt;
    }
    logLine("Application ", application->name, " is now running.");
    running.activate(*found);
    // A window is there before it has the keyboard: the keys that come next would go to another program.
    if (!await(longestActivation, [&] { return (found = running.frontmost()) && isOpened(*found); })) {
        logLine("Timed out waiting for application ", application->name, " to come to the front.");
        return std::nullopt;
    }
    found->name = application->name;
    return found;
}

void ApplicationLauncher::activate(const RunningApplication &application) {
    if (const auto open = find([&](const auto &other) { return isSame(other, application); })) {
        running.activate(*open);
        slowWorker.pause(activationTime);
    }
}

bool ApplicationLauncher::isInFront(const RunningApplication &application) const {
    const auto front = running.frontmost();
    return front && isSame(*front, application);
}

bool ApplicationLauncher::areWeInFront() const {
    const auto front = running.frontmost();
    return front && front->processId == QCoreApplication::applicationPid();
}

bool ApplicationLauncher::leaveOurWindow() {
    running.activatePrevious();
    return await(longestActivation, [this] { return !areWeInFront(); });
}

bool ApplicationLauncher::await(Clock::Duration longest, const std::function<bool()> &isSo) {
    for (const auto start = clock.elapsed(); !isSo();) {
        if (clock.elapsed() - start >= longest || !slowWorker.pause(pollInterval))
            return false;
    }
    return true;
}

std::optional<InstalledApplication> ApplicationLauncher::resolve(const QString &name) const {
    logLine("🔍 Searching for app: ", name);
    const auto match = resolveApplication(name, installed());
    if (!match) {
        logLine("❌ Failed to find installed app matching ", name);
        return std::nullopt;
    }
    const QString &found = match->application.name;
    if (normalizeApplicationName(name) != normalizeApplicationName(found))
        logLine("✅ Closest installed app match: ", name, " -> ", found, " [score=", match->score, "]");
    return match->application;
}

bool ApplicationLauncher::launch(const InstalledApplication &application) {
    const QString error = desktop.launch(application);
    if (error.isEmpty())
        logLine("✅ Opened ", application.name);
    else
        logLine("❌ Failed to open ", application.name, ": ", error);
    return error.isEmpty();
}

std::optional<RunningApplication>
ApplicationLauncher::find(const std::function<bool(const RunningApplication &)> &isIt) const {
    const QList<RunningApplication> all = known(running);
    const auto found = std::find_if(all.begin(), all.end(), isIt);
    return found == all.end() ? std::nullopt : std::optional(*found);
}
