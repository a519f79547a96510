#pragma once

#include "Base/Clock.h"

#include <QObject>

#include <memory>

class SleepAndLock;
class ToastWindow;

// Shows a short message in the middle of the screen, above all windows and also while the program's own is hidden. It
// takes no focus and lets every click through. Main thread only.
class GlobalToastManager {
public:
    GlobalToastManager(Clock &clock, Queue &main, const SleepAndLock &screen);
    ~GlobalToastManager();

    // Shows the message for a while, in place of the one that is there, or once the screen is unlocked. Does nothing
    // for an empty one.
    void show(const QString &message, Clock::Duration time = 2s);

private:
    void hide();

    Clock &clock;
    Queue &main;
    const SleepAndLock &screen;
    Queue::Job next = [] {}; // for when the screen is unlocked
    QObject whileAlive;
    std::unique_ptr<ToastWindow> window;
    Timer end;
};
