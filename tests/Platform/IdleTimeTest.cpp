#include "Platform/Input/IdleTime.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QElapsedTimer>
#include <QProcess>

#include <future>

TEST(IdleTime, BeginsAnewWithEveryTouch) {
    const auto idle = IdleTime::create();
    ASSERT_TRUE(waitUntil([&] { return idle->get() >= 300ms; }));
    QElapsedTimer sinceBefore;
    sinceBefore.start();
    QProcess::execute("xdotool", {"mousemove_relative", "5", "5"});
    const Clock::Duration afterTheTouch = idle->get();
    // The stopwatch starts before the touch, so the idle time can't rightly be longer; 100 ms are
    // allowed for delays.
    EXPECT_LT(afterTheTouch, sinceBefore.elapsed() * 1ms + 100ms);
}

TEST(IdleTime, IsToldByTheDesktopInAWaylandSession) {
    // A part of the desktop that has one answer to everything.
    class Service : public QDBusVirtualObject {
    public:
        Service(const QString &name, const QVariant &answer) : answer(answer) {
            bus.registerVirtualObject("/", this, QDBusConnection::SubPath);
            bus.registerService(name);
        }
        ~Service() override { QDBusConnection::disconnectFromBus(bus.name()); }
        QString introspect(const QString &) const override { return {}; }
        bool handleMessage(const QDBusMessage &call, const QDBusConnection &) override {
            return bus.send(call.createReply(answer));
        }

    private:
        const QVariant answer;
        QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "idle time");
    };
    const auto idleTime = [] {
        qputenv("WAYLAND_DISPLAY", "wayland-0");
        const auto idle = IdleTime::create();
        qunsetenv("WAYLAND_DISPLAY");
        // Asked on a thread of its own, because the service belongs to this one, which must stay
        // free to answer.
        auto answer = std::async(std::launch::async, [&] { return idle->get(); });
        EXPECT_TRUE(waitUntil([&] { return answer.wait_for(0s) == std::future_status::ready; }));
        return answer.get();
    };

    const Service gnome("org.gnome.Mutter.IdleMonitor", 7'000'000'000ULL);
    // 7,000,000,000 milliseconds are 7,000,000 seconds, and more than 32 bits can hold.
    EXPECT_EQ(idleTime(), 7'000'000s);
}
