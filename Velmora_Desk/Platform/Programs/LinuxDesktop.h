#pragma once

#include "Base/SlowWorker.h"
#include "Platform/Programs/DesktopActions.h"
#include "Platform/Windows/WaylandClipboard.h"
#include "Platform/X11Connection.h"

// What the session's services (in the file of this name), the window manager, the themes and the installed programs can
// do (in files of their own).
class LinuxDesktop : public DesktopActions {
public:
    LinuxDesktop(MediaPlayers &players, const SleepAndLock &screen, Clock &clock, Queue &main)
        : players(players), screen(screen), clock(clock), main(main) {}

    QString lockScreen() override;
    QString sleep() override;
    QString shutDown() override;
    QString setDarkAppearance(bool dark) override;
    QString setWiFi(bool on) override;
    QString sendMediaCommand(MediaCommand command) override;

    QString showDesktop() override;
    QString minimizeFrontWindow() override;
    QString toggleFullScreen() override;
    QString snapFrontWindow(bool right) override;
    QString takeScreenshot(bool ofArea, bool toClipboard) override;

    Launch launch(const InstalledApplication &application, const QUrl &address) override;
    QString open(const QUrl &url) override;
    QString openSystemSettings() override;
    QString openBluetoothSettings() override;
    QString openNetworkSettings() override;
    QString openTaskManager() override;

private:
    QString told(const QString &error);
    void lockNow();
    bool isLocked() const;
    void touchPointer();
    QString shutDownUnasked();

    MediaPlayers &players;
    const SleepAndLock &screen;
    Clock &clock;
    Queue &main;
    const X11Connection x11;
    std::atomic<Clock::Duration> wantedShutDown{-1h}; // when the person last wanted that
    std::unique_ptr<WaylandClipboard> clipboard;      // holds the last screenshot; for the main thread
    std::atomic<bool> isLocking = false;
    SlowWorker locker{clock, "lock"};
};
