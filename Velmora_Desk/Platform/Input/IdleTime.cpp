#include "Platform/Input/IdleTime.h"

#include "Platform/DBus.h"
#include "Platform/Windows/Compositor.h"
#include "Platform/X11Connection.h"

#include <xcb/screensaver.h>

namespace {

class X11IdleTime : public IdleTime {
public:
    // Without a display nobody can be there.
    Clock::Duration get() const override {
        const auto answer = x11.answer(xcb_screensaver_query_info_reply, xcb_screensaver_query_info(x11, x11.root()));
        return answer ? std::chrono::milliseconds(answer->ms_since_user_input) : Clock::Duration::max();
    }

private:
    const X11Connection x11;
};

class WaylandIdleTime : public IdleTime {
public:
    Clock::Duration get() const override {
        const QDBusConnection bus = QDBusConnection::sessionBus();
        const auto mutter = "org.gnome.Mutter.IdleMonitor";
        const QVariant idle = DBus::ask(bus, mutter, "/org/gnome/Mutter/IdleMonitor/Core", mutter, "GetIdletime");
        if (idle.isValid())
            return idle.toULongLong() * 1ms;
        // KDE tells no more than this; it locks the screen soon after the person has gone.
        const auto saver = "org.freedesktop.ScreenSaver";
        const QVariant isLocked = DBus::ask(bus, saver, "/org/freedesktop/ScreenSaver", saver, "GetActive");
        return isLocked.isValid() && !isLocked.toBool() ? Clock::Duration::zero() : Clock::Duration::max();
    }
};

} // namespace

std::unique_ptr<IdleTime> IdleTime::create() {
    if (isWaylandSession())
        return std::make_unique<WaylandIdleTime>();
    return std::make_unique<X11IdleTime>();
}
