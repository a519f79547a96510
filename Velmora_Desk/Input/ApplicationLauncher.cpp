#include "Input/ApplicationLauncher.h"

#include "Base/Log.h"
#include "Input/ApplicationResolution.h"

namespace {

constexpr auto longestLaunch = 10s;
constexpr auto longestActivation = 3s; // a window manager may refuse it
constexpr auto pollInterval = 100ms;
constexpr auto activationTime = 150ms;

} // namespace

void ApplicationLauncher::open(const QString &name) {
    worker.post([this, name] { openApplicationNamed(name); });
}

std::optional<InstalledApplication> ApplicationLauncher::openApplicationNamed(const QString &name) {
    logLine("🔍 Searching for app: ", name);
    const auto match = resolveApplication(name, installedApplications());
    if (!match) {
        logLine("❌ Failed to find installed app matching ", name);
        return std::nullopt;
    }
    const InstalledApplication &application = match->application;
    if (normalizeApplicationName(name) != normalizeApplicationName(application.name))
        logLine("✅ Closest installed app match: ", name, " -> ", application.name, " [score=", match->score, "]");

    QStringList names = {normalizeApplicationName(application.name), stripChannelWords(application.name)};
    names.removeAll(QString());
    const auto isIt = [&](const RunningApplication &other) {
        return other.identifier == application.identifier || isCalled(other.name, names);
    };
    if (const auto open = find(isIt)) {
        running.activate(*open);
    } else if (const QString error = desktop.launch(application); !error.isEmpty()) {
        logLine("❌ Failed to open ", application.name, ": ", error);
        return application;
    }
    logLine("✅ Opened ", application.name);

    for (const auto start = clock.elapsed(); clock.elapsed() - start < longestLaunch;) {
        if (find(isIt)) {
            logLine("Application ", application.name, " is now running.");
            awaitFront(isIt);
            return application;
        }
        if (!worker.pause(pollInterval))
            return application;
    }
    logLine("Timed out waiting for application ", application.name, " to launch.");
    return application;
}

void ApplicationLauncher::activateRunningApplication(const QString &name) {
    const QStringList candidates = applicationNameCandidates(name);
    if (const auto application = find([&](const auto &other) { return isCalled(other.name, candidates); })) {
        running.activate(*application);
        worker.pause(activationTime);
    }
}

// A window is there before it has the keyboard: the keys that come next would go to another program.
void ApplicationLauncher::awaitFront(const std::function<bool(const RunningApplication &)> &isIt) {
    for (const auto start = clock.elapsed(); clock.elapsed() - start < longestActivation;) {
        const auto front = running.frontmost();
        if ((front && isIt(*front)) || !worker.pause(pollInterval))
            return;
    }
}

std::optional<RunningApplication>
ApplicationLauncher::find(const std::function<bool(const RunningApplication &)> &isIt) const {
    const QList<RunningApplication> all = running.all();
    const auto found = std::find_if(all.begin(), all.end(), isIt);
    return found == all.end() ? std::nullopt : std::optional(*found);
}
