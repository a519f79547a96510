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

    // Shows a message. If one is shown already, the new one takes its place and disappears when that one would have.
    void show(const QString &message, Clock::Duration time = usualTime);
    // The same, but the new message stays for all of `time`.
    void showAnew(const QString &message, Clock::Duration time = usualTime);
    void hide() { showToast = false; }

private:
    Clock &clock;
    Queue &main;
    std::list<Timer> ends;
};
