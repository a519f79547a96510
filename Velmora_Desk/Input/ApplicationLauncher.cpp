#include "Input/ApplicationLauncher.h"

#include "Base/Log.h"
#include "Input/ApplicationResolution.h"
#include "Platform/Programs/ProcessGroup.h"

#include <QCoreApplication>

namespace {

constexpr auto longestLaunch = 30s;
constexpr auto longestActivation = 3s; // a window manager may refuse it
constexpr auto activationTime = 150ms;
// A program that has rested for so long shows no window; or, if it can't be watched, hasn't shown one for so long.
constexpr auto windowlessTime = 2s, blindWindowlessTime = 10s;

// A Wayland session tells of most programs only while they are in front.
QList<RunningApplication> known(const RunningApplications &running) {
    QList<RunningApplication> known = running.all();
    if (const auto front = running.frontmost())
        known += *front;
    return known;
}

// A window may only say later whose it is. Where the desktop doesn't tell of windows, a dialog may never.
bool isSame(const RunningApplication &one, const RunningApplication &other) {
    const bool isDialogOfOther = one.windows.isEmpty() && other.windows.isEmpty() && one.processId > 0 &&
                                 one.processId == other.processId && !(one.hasEntry && other.hasEntry);
    return one.identifier == other.identifier || isDialogOfOther ||
           std::ranges::any_of(one.windows, [&](quint32 window) { return other.windows.contains(window); });
}

// Whether it has opened a window since then. Where a desktop doesn't tell of windows: whether it has come to the front.
bool isNew(const RunningApplication &application, const QList<RunningApplication> &before) {
    return std::ranges::none_of(before, [&](const RunningApplication &one) {
        return application.windows.isEmpty() ? one.identifier == application.identifier
                                             : one.windows.contains(application.windows.last());
    });
}

// Whether a program that ran before has got the address. The entry of a browser means that one, and any other the one
// whose program it has run. If that was too quick to be seen, it may be any browser.
bool hasAddress(const ApplicationLauncher::Opening &opening, const RunningApplication &application) {
    const InstalledApplication &wanted = opening.application;
    const auto hasIt = [&](const RunningApplication &one) {
        return one.identifier == wanted.identifier ||
               (one.isBrowser() && opening.programs.contains(programOf(one.processId)));
    };
    return hasIt(application) || (application.isBrowser() && !wanted.categories.contains("WebBrowser") &&
                                  std::ranges::none_of(opening.before, hasIt));
}

// An entry may start a program that has an entry of its own, or have one that runs already open a window. A program in
// a terminal has the terminal's window, and some others have one that doesn't tell whose it is.
bool isOpened(const ApplicationLauncher::Opening &opening, const RunningApplication &application) {
    const auto &[wanted, address, before, since, launch, programs, startTime] = opening;
    const bool isItself = application.identifier == wanted.identifier;
    if (!isNew(application, before)) {
        if (address.isEmpty())
            return isItself;
        return hasAddress(opening, application) && (!launch.processGroup || launch.hasHandedOver());
    }
    if (isItself)
        return true;
    if (application.identifier.isEmpty() || !application.hasVisibleWindow)
        return false;
    if (wanted.runsInTerminal)
        return application.isTerminal();
    const bool ranBefore = std::ranges::count(before, application.identifier, &RunningApplication::identifier) > 0;
    return (!application.hasEntry && !ranBefore) || launch.hasStarted(application.processId) || launch.hasHandedOver();
}

} // namespace

void ApplicationLauncher::open(const QString &name) {
    worker.post([this, name] {
        const auto application = resolve(name);
        if (!application || !begin(*application))
            desktop.openFailures.notify();
    });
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

std::optional<ApplicationLauncher::Opening> ApplicationLauncher::begin(const InstalledApplication &application) const {
    const auto open = find([&](const auto &other) { return other.identifier == application.identifier; });
    if (!open)
        return launch(application, {});
    const Opening opening{.application = application, .before = known(running), .since = clock.elapsed()};
    running.activate(*open);
    return opening;
}

std::optional<ApplicationLauncher::Opening>
ApplicationLauncher::visit(const QUrl &address, const std::optional<InstalledApplication> &browser) const {
    const auto taking = browser && browser->takesAddresses ? browser : counterpartOf("safari", installed());
    return taking ? launch(*taking, address) : std::nullopt;
}

std::optional<ApplicationLauncher::Opening> ApplicationLauncher::launch(const InstalledApplication &application,
                                                                        const QUrl &address) const {
    Opening opening{application, address, known(running), clock.elapsed()};
    opening.launch = desktop.launch(application, address);
    if (!opening.launch.error.isEmpty()) {
        logLine("❌ Failed to open ", application.name, ": ", opening.launch.error);
        return std::nullopt;
    }
    logLine("✅ Opened ", application.name);
    return opening;
}

std::optional<RunningApplication> ApplicationLauncher::awaitFront(Opening &opening, bool needsWindow) {
    std::optional<RunningApplication> front, activated;
    const auto isIt = [&](const RunningApplication &application) { return isOpened(opening, application); };
    const auto isInFront = [&] {
        if (!opening.address.isEmpty()) {
            for (const qint64 process : processesIn(opening.launch.processGroup))
                opening.programs += programOf(process);
            opening.programs.remove({}); // of one that is just ending
        }
        front = running.frontmost();
        if (front && isIt(*front))
            return true;
        front.reset();
        // Its first window may be a picture for the time of its start, which never gets the keyboard.
        if (const auto open = find(isIt); open && open != activated) {
            running.activate(*open);
            activated = open;
        }
        return false;
    };
    Clock::Duration work{}, lastWork = clock.elapsed();
    const auto isAtRest = [&] {
        const Clock::Duration now = clock.elapsed(), workNow = opening.launch.processorTime();
        if (workNow - work > (now - lastWork) / 20)
            lastWork = now;
        if (lastWork == now || workNow < work) // some have ended
            work = workNow;
        return now - lastWork >= (opening.launch.processGroup ? windowlessTime : blindWindowlessTime);
    };
    const auto isOver = [&] { return isInFront() || (!needsWindow && isAtRest()); };
    slowWorker.await(opening.since + longestLaunch - clock.elapsed(), isOver);
    if (!front) {
        if (needsWindow)
            logLine("Timed out waiting for application ", opening.application.name, " to launch.");
        else
            logLine("Application ", opening.application.name, " shows no window yet.");
        return std::nullopt;
    }
    logLine("Application ", opening.application.name, " is now running.");
    front->name = opening.application.name;
    opening.startTime = clock.elapsed() - opening.since;
    return front;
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

bool ApplicationLauncher::isInDialog(const Opening &opening) const {
    const auto front = running.frontmost();
    return front && front->isInDialog &&
           (opening.launch.hasStarted(front->processId) || opening.launch.hasHandedOver());
}

bool ApplicationLauncher::areWeInFront() const {
    const auto front = running.frontmost();
    return front && front->processId == QCoreApplication::applicationPid();
}

void ApplicationLauncher::leaveOurWindow() {
    running.activatePrevious();
    slowWorker.await(longestActivation, [this] { return !areWeInFront(); });
}

std::optional<RunningApplication>
ApplicationLauncher::find(const std::function<bool(const RunningApplication &)> &isIt) const {
    const QList<RunningApplication> all = known(running);
    const auto found = std::find_if(all.begin(), all.end(), isIt);
    return found == all.end() ? std::nullopt : std::optional(*found);
}
