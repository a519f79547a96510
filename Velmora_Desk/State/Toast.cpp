#include "State/Toast.h"

void Toast::show(const QString &message, Clock::Duration time) {
    toastMessage = message;
    showToast = true;
    ends.remove_if([](const Timer &end) { return !end.isActive(); });
    ends.push_back(clock.after(time, main, [this] { hide(); }));
}

void Toast::showAnew(const QString &message, Clock::Duration time) {
    ends.clear();
    show(message, time);
}
