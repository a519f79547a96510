#pragma once

#include "Base/Clock.h"

#include <QString>

#include <memory>

class ToastWindow;

// Shows a short message in the middle of the screen, above all windows and also while the program's own is hidden. It
// takes no focus and lets every click through. Main thread only.
class GlobalToastManager {
public:
    GlobalToastManager(Clock &clock, Queue &main);
    ~GlobalToastManager();

    // Shows the message for a while, in place of the one that is there. Does nothing for an empty one.
    void show(const QString &message, Clock::Duration time = 2s);

private:
    void hide();

    Clock &clock;
    Queue &main;
    std::unique_ptr<ToastWindow> window;
    Timer end;
};
