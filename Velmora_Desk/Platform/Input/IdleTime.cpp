/*
 * Tells how long there has been no input, from one of three sources that `create` chooses by
 * session. The X11 and GNOME sources ask anew at each call and answer with the longest duration
 * when that fails. The Wayland source asks nothing then: events keep `idleSince` up to date, and
 * `get` only subtracts it from the present time.
 */
#include "Platform/Input/IdleTime.h"

#include "Platform/DBus.h"
#include "Platform/WaylandConnection.h"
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

class GnomeIdleTime : public IdleTime {
public:
    Clock::Duration get() const override {
        const auto mutter = "org.gnome.Mutter.IdleMonitor";
        const QVariant idle = DBus::ask(QDBusConnection::sessionBus(), mutter, "/org/gnome/Mutter/IdleMonitor/Core",
                                        mutter, "GetIdletime");
        return idle.isValid() ? idle.toULongLong() * 1ms : Clock::Duration::max();
    }
};

// Other desktops tell when nobody has touched anything for a moment, and when somebody does again.
namespace IdleProtocol {
// Each value is the place of its message in `requests` or `events` below, since the protocol
// numbers messages by their order.
enum Request { Destroy, GetNotification, GetInputNotification };
enum Event { Idled, Resumed };
const wl_interface *none[] = {nullptr, nullptr, nullptr};
const wl_message destroy = {"destroy", "", none}, events[] = {{"idled", "", none}, {"resumed", "", none}};
const wl_interface notification = {"ext_idle_notification_v1", 2, 1, &destroy, 2, events};
const wl_interface *made[] = {&notification, nullptr, &wl_seat_interface};
// The letters stand for the arguments: a new object, a number, an existing object. `made` has one
// entry for each, null for the number. The leading 2 marks a request that exists only from version
// 2 on.
const wl_message requests[] = {
    destroy, {"get_idle_notification", "nuo", made}, {"get_input_idle_notification", "2nuo", made}};
const wl_interface notifier = {"ext_idle_notifier_v1", 2, 3, requests, 0, nullptr};
} // namespace IdleProtocol

class WaylandIdleTime : public IdleTime {
public:
    WaylandIdleTime() {
        // Without the notifier or a seat nothing is requested, and `create` turns to GNOME's
        // source.
        if (!isTold())
            return;
        // The older way counts as touched while a film is shown.
        const bool isNew = wl_proxy_get_version(desktop.service) >= 2;
        notification =
            desktop.create(desktop.service, isNew ? IdleProtocol::GetInputNotification : IdleProtocol::GetNotification,
                           IdleProtocol::notification, uint32_t(moment.count()), desktop.seat);
        desktop.follow<&WaylandIdleTime::hear>(notification, this);
        desktop.flush();
        desktop.listen();
    }
    ~WaylandIdleTime() override {
        // This body runs before the members are destroyed, so the notification goes while
        // `desktop` still exists.
        desktop.end();
        if (notification)
            wl_proxy_destroy(notification);
    }
    bool isTold() const { return desktop.service && desktop.seat; }

    Clock::Duration get() const override {
        // While `touched` is stored, the difference is negative and becomes 0 below.
        const auto time = SteadyClock::now() - idleSince.load();
        return std::max(Clock::Duration(0), std::chrono::duration_cast<Clock::Duration>(time));
    }

private:
    using SteadyClock = std::chrono::steady_clock;
    static constexpr auto moment = 100ms;
    static constexpr auto touched = SteadyClock::time_point::max(); // right now

    void hear(wl_proxy *, uint32_t event, wl_argument *) {
        // The event comes when 100 ms have already passed, so they are taken off: idled at 5000 ms
        // stores 4900, and at 6000 ms `get` gives 1100 ms.
        idleSince = event == IdleProtocol::Idled ? SteadyClock::now() - moment : touched;
    }

    WaylandConnection desktop{IdleProtocol::notifier};
    wl_proxy *notification = nullptr;
    // Atomic because `get` may run on another thread than `hear`.
    std::atomic<SteadyClock::time_point> idleSince = touched;
};

} // namespace

std::unique_ptr<IdleTime> IdleTime::create() {
    if (!isWaylandSession())
        return std::make_unique<X11IdleTime>();
    if (auto idleTime = std::make_unique<WaylandIdleTime>(); idleTime->isTold())
        return idleTime;
    return std::make_unique<GnomeIdleTime>();
}
