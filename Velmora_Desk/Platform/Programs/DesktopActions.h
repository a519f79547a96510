#pragma once

#include "Base/Listeners.h"
#include "Platform/Programs/InstalledApplications.h"
#include "Platform/Session/SleepAndLock.h"
#include "Platform/Sound/MediaPlayers.h"

#include <QUrl>

// How the start of a program went.
struct Launch {
    QString error;           // empty when it has started
    qint64 processGroup = 0; // of the program and whatever it starts in turn; 0 when the desktop has started it

    bool hasStarted(qint64 processId) const;
    // Nothing of it runs any more. If a window comes all the same, it is that of a program which ran before.
    bool hasHandedOver() const;
    // How long all that runs of it has used the processor.
    Clock::Duration processorTime() const;
};

// What a person can ask of the desktop itself. Usable from any thread; some of it waits for the desktop's answer, so
// never on the main thread unless noted.
// Each returns an empty text when it is done, or else the reason why it could not be done.
class DesktopActions {
public:
    // The real ones.
    static std::unique_ptr<DesktopActions> create(MediaPlayers &players, const SleepAndLock &screen, Clock &clock,
                                                  Queue &main);

    virtual ~DesktopActions() = default;

    virtual QString lockScreen() = 0; // begins it: `lockFailures` tells if nothing comes of it
    virtual QString sleep() = 0;
    virtual QString shutDown() = 0;
    virtual QString setDarkAppearance(bool dark) = 0;
    virtual QString setWiFi(bool on) = 0;
    virtual QString sendMediaCommand(MediaCommand command) = 0;

    virtual QString showDesktop() = 0;
    virtual QString minimizeFrontWindow() = 0;
    virtual QString toggleFullScreen() = 0;
    // Gives the window in front the left or the right half of its screen.
    virtual QString snapFrontWindow(bool right) = 0;
    // Of the whole screen, or of an area that the person marks; as a file among the pictures, or on the clipboard.
    virtual QString takeScreenshot(bool ofArea, bool toClipboard) = 0;

    // Starts an application. One that takes addresses is given the web address, also if it runs already.
    virtual Launch launch(const InstalledApplication &application, const QUrl &address = {}) = 0;
    // Opens a page or folder in the program that the person has for it.
    virtual QString open(const QUrl &url) = 0;
    virtual QString openSystemSettings() = 0;
    virtual QString openBluetoothSettings() = 0;
    virtual QString openNetworkSettings() = 0;
    virtual QString openTaskManager() = 0;

    // Hear of it when the person wanted something opened, and no program here does that.
    Listeners openFailures;
    // And when they wanted the screen locked, and it isn't.
    Listeners lockFailures;
    // And when nobody here would ask before the computer is shut down: it only is if it is wanted once more.
    Listeners shutDownDoubts;
};
