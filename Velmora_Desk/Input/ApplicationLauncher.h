#pragma once

#include "Input/SlowWorker.h"
#include "Platform/Programs/DesktopActions.h"
#include "Platform/Windows/RunningApplications.h"

// Opens installed applications by loose names.
class ApplicationLauncher {
public:
    ApplicationLauncher(SlowWorker &worker, DesktopActions &desktop, RunningApplications &running, Clock &clock)
        : worker(worker), desktop(desktop), running(running), clock(clock) {}

    // From any thread; returns at once.
    void open(const QString &name);

    // The rest is for the slow worker.

    // Opens the application that the name fits best, or brings it to the front if it runs already, and returns it when
    // it is in front, or has had its time for that. None when nothing fits.
    std::optional<InstalledApplication> openApplicationNamed(const QString &name);

    // Brings it to the front if it runs.
    void activateRunningApplication(const QString &name);

private:
    void awaitFront(const std::function<bool(const RunningApplication &)> &isIt);
    std::optional<RunningApplication> find(const std::function<bool(const RunningApplication &)> &isIt) const;

    SlowWorker &worker;
    DesktopActions &desktop;
    RunningApplications &running;
    Clock &clock;
};
