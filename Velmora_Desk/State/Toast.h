#pragma once

#include "Base/Clock.h"
#include "State/Published.h"

#include <list>

// A message that a screen shows for a moment; `ToastOver` draws it. Main thread only.
class Toast : public QObject {
    Q_OBJECT
    PUBLISHED(bool, showToast, false)
    PUBLISHED(QString, toastMessage) // stays while it fades

public:
    static constexpr auto usualTime = 1500ms;

    Toast(Clock &clock, Queue &main) : clock(clock), main(main) {}

    // In place of a message that is there, and no longer than that one would have stayed.
    void show(const QString &message, Clock::Duration time = usualTime);
    // For all of its own time.
    void showAnew(const QString &message, Clock::Duration time = usualTime);
    void hide() { showToast = false; }

private:
    Clock &clock;
    Queue &main;
    std::list<Timer> ends;
};
