#pragma once

#include "Platform/Input/InputEvents.h"
#include "Platform/Programs/DesktopActions.h"
#include "Platform/Sound/SoundOutput.h"
#include "Platform/Windows/MainDisplay.h"
#include "Platform/Windows/RunningApplications.h"

// The system functions of rapid tasks and shortcuts, on this computer. Usable from any thread.
class SystemActions {
public:
    // `worker` does for the main thread what may wait for the desktop.
    SystemActions(DesktopActions &desktop, RunningApplications &running, SoundOutput &output, MainDisplay &display,
                  Queue &main, Queue &worker);

    // Runs the function of that name, such as "COPY_FUNCTION", or presses a key shortcut such as "55+8".
    void runSystemFunction(const QString &value, Keyboard &input);
    // Whether the function of that name does something else than press keys.
    bool pressesNoKeys(const QString &value) const;
    // Whether its keys, or those of a shortcut, are for the desktop, whichever window is in front.
    static bool isForDesktop(const QString &value);
    // Whether they paste.
    static bool isPasting(const QString &value);

    // Hear of it when the desktop could not be made dark, or light again.
    Listeners appearanceFailures;

private:
    struct Function;
    static const Function functions[];
    static const Function *functionNamed(const QString &name);
    static std::pair<Modifiers, quint16> keysOf(const QString &value);

    void setDarkMode(bool dark);
    void setWiFiPower(bool on);
    void sleep();
    void shutDown();
    void setOutputVolume(float volume, const char *failure);
    void stepOutputVolume(float step);
    void stepDisplayBrightness(float step);
    void quitVisibleApplications();
    void hideVisibleApplications();
    QList<RunningApplication> visibleApplications() const;

    DesktopActions &desktop;
    RunningApplications &running;
    SoundOutput &output;
    MainDisplay &display;
    Queue &main;
    Queue &worker;
};
