#pragma once

#include "Base/SlowWorker.h"
#include "Platform/Programs/DesktopActions.h"
#include "Platform/Windows/RunningApplications.h"

// Opens installed applications by loose names.
class ApplicationLauncher {
public:
    // `worker` opens what the device asks for; `slowWorker` waits for what a rapid task opens.
    ApplicationLauncher(Queue &worker, SlowWorker &slowWorker, DesktopActions &desktop, RunningApplications &running,
                        Clock &clock, std::function<QList<InstalledApplication>()> installed = installedApplications)
        : installed(std::move(installed)), worker(worker), slowWorker(slowWorker), desktop(desktop), running(running),
          clock(clock) {}

    // What there is to open, by all its names. From any thread.
    const std::function<QList<InstalledApplication>()> installed;

    // Opens the application that the name fits best, or brings it to the front if it runs already. From any thread;
    // returns at once.
    void open(const QString &name);

    // The functions below are for jobs of the slow worker.

    // The application that the name fits best.
    std::optional<InstalledApplication> resolve(const QString &name) const;

    // What was asked to open, and may not be there yet.
    struct Opening {
        InstalledApplication application;
        QUrl address = {};                     // that it was given
        QList<RunningApplication> before = {}; // what was open until then
        Clock::Duration since;
        Launch launch = {};
        QSet<QString> programs = {}; // that were seen to run of it, for an address
        Clock::Duration startTime{}; // until it was in front
    };
    // Opens the application, or brings it to the front if it runs already. None when it can't be started.
    std::optional<Opening> begin(const InstalledApplication &application) const;
    // Hands a web address to this browser, or to the person's own when there is none or it takes no address. A browser
    // opens it by itself, whether it runs or not. None when there is no browser.
    std::optional<Opening> visit(const QUrl &address, const std::optional<InstalledApplication> &browser) const;
    // Returns the application when it is in front, and has the address. None when that doesn't come in time: unless a
    // window is needed, that is as soon as the program has come to rest without one.
    std::optional<RunningApplication> awaitFront(Opening &opening, bool needsWindow);

    // Brings it to the front if it runs.
    void activate(const RunningApplication &application);

    // The program in front; one without a name when there is none.
    RunningApplication front() const { return running.frontmost().value_or(RunningApplication()); }
    bool isInFront(const RunningApplication &application) const;
    // Whether a program that this has started, or had open a window, is in front with a dialog past which only a key
    // leads.
    bool isInDialog(const Opening &opening) const;
    // Whether a window of this program is.
    bool areWeInFront() const;
    // Brings back the program that was in front before this one, if there is one.
    void leaveOurWindow();

private:
    std::optional<Opening> launch(const InstalledApplication &application, const QUrl &address) const;
    std::optional<RunningApplication> find(const std::function<bool(const RunningApplication &)> &isIt) const;

    Queue &worker;
    SlowWorker &slowWorker;
    DesktopActions &desktop;
    RunningApplications &running;
    Clock &clock;
};
