#pragma once

#include "Input/SlowWorker.h"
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

    // The same, and returns the application when it is in front. None when nothing fits, or it doesn't come in time.
    std::optional<RunningApplication> openApplicationNamed(const QString &name);

    // Brings it to the front if it runs.
    void activate(const RunningApplication &application);

    bool isInFront(const RunningApplication &application) const;
    // Whether a window of this program is.
    bool areWeInFront() const;
    // Brings back the program that was in front before this one. False when there is none.
    bool leaveOurWindow();

private:
    std::optional<InstalledApplication> resolve(const QString &name) const;
    bool launch(const InstalledApplication &application);
    std::optional<RunningApplication> find(const std::function<bool(const RunningApplication &)> &isIt) const;
    // False when it doesn't become so in time, or the program ends.
    bool await(Clock::Duration longest, const std::function<bool()> &isSo);

    Queue &worker;
    SlowWorker &slowWorker;
    DesktopActions &desktop;
    RunningApplications &running;
    Clock &clock;
};
