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

    // For two seconds, in place of the message that is there. An empty one is none.
    void show(const QString &message);

private:
    void hide();

    Clock &clock;
    Queue &main;
    std::unique_ptr<ToastWindow> window;
    Timer end;
};
