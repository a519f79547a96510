#include "Platform/Session/SessionWatcher.h"
#include "support/TestClock.h"
#include "support/TestLoginManager.h"

#include <gtest/gtest.h>

#include <QDBusVirtualObject>

namespace {

// The screen saver of a desktop that tells the login manager nothing. The screen is locked at first.
class ScreenSaver : public QDBusVirtualObject {
public:
    // The object path follows from the name: "org.cinnamon.ScreenSaver" is served at
    // "/org/cinnamon/ScreenSaver". The inner copy is needed because replace() changes the string
    // it is called on.
    explicit ScreenSaver(const QString &name) : name(name), path('/' + QString(name).replace('.', '/')) {
        bus.registerVirtualObject(path, this);
        bus.registerService(name);
    }
    // Dropping the connection makes the bus release the name without any ActiveChanged signal,
    // which is how a crash looks from outside.
    ~ScreenSaver() override { QDBusConnection::disconnectFromBus(bus.name()); }

    void setActive(bool isActive) { bus.send(QDBusMessage::createSignal(path, name, "ActiveChanged") << isActive); }

    QString introspect(const QString &) const override { return {}; }
    // GetActive is answered with true whatever setActive() has sent, so only a watcher that asks
    // at its start learns of the first lock. Returning false leaves the call unhandled.
    bool handleMessage(const QDBusMessage &call, const QDBusConnection &) override {
        return call.interface() == name && call.member() == "GetActive" && bus.send(call.createReply(true));
    }

private:
    const QString name, path;
    // A connection of its own, apart from the shared session bus connection, so that the
    // destructor can end it alone.
    QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "screen saver");
};

xcb_window_t createWindow(const X11Connection &x11, const QByteArray &property, const QByteArray &value) {
    const xcb_window_t window = x11.createHiddenWindow();
    // With format 8 the length counts bytes, so value.size() fits as it is.
    xcb_change_property(x11, XCB_PROP_MODE_REPLACE, window, x11.atom(property), XCB_ATOM_STRING, 8, value.size(),
                        value.data());
    x11.sync();
    return window;
}

} // namespace

TEST(SessionWatcher, FollowsSleepAndTheLockOfThisSession) {
    TestLoginManager manager(true);
    SleepAndLock state;
    const SessionWatcher watcher(state);
    EXPECT_TRUE(waitUntil([&] { return state.isSleepingOrLocked(); })) << "locked from the beginning";
    manager.setLocked(false);
    EXPECT_TRUE(waitUntil([&] { return !state.isSleepingOrLocked(); }));
    manager.setInFront(false);
    EXPECT_TRUE(waitUntil([&] { return state.isSleepingOrLocked(); })) << "the login screen is shown";
    manager.setInFront(true);
    EXPECT_TRUE(waitUntil([&] { return !state.isSleepingOrLocked(); }));
    Q_EMIT manager.PrepareForSleep(true);
    EXPECT_TRUE(waitUntil([&] { return state.isSleepingOrLocked(); }));
    Q_EMIT manager.PrepareForSleep(false);
    EXPECT_TRUE(waitUntil([&] { return !state.isSleepingOrLocked(); }));
}

TEST(SessionWatcher, HearsOfALockFromTheScreenSaverOfAnyDesktop) {
    for (const QString desktop : {"cinnamon", "mate", "xfce", "gnome", "freedesktop"}) {
        SCOPED_TRACE(desktop.toStdString());
        // Optional, so that reset() can end the saver while the watcher declared after it lives
        // on.
        std::optional<ScreenSaver> saver("org." + desktop + ".ScreenSaver");
        SleepAndLock state;
        const SessionWatcher watcher(state);
        EXPECT_TRUE(waitUntil([&] { return state.isLocked(); })) << "locked from the beginning";
        saver->setActive(false);
        EXPECT_TRUE(waitUntil([&] { return !state.isLocked(); }));
        saver->setActive(true);
        EXPECT_TRUE(waitUntil([&] { return state.isLocked(); }));
        saver.reset();
        EXPECT_TRUE(waitUntil([&] { return !state.isLocked(); })) << "it has crashed";
    }
}

TEST(SessionWatcher, KnowsThatCinnamonStaysLockedWhenItsScreenSaverCrashes) {
    std::optional<ScreenSaver> saver("org.cinnamon.ScreenSaver");
    const X11Connection x11;
    const xcb_window_t substitute = createWindow(x11, "WM_CLASS", "cs-backup-locker");
    SleepAndLock state;
    const SessionWatcher watcher(state);
    ASSERT_TRUE(waitUntil([&] { return state.isLocked(); }));
    saver.reset();
    // The mask covers the selections of all clients, so it shows when another one starts to listen
    // for the end of this window. Without this wait the next check could pass merely because the
    // watcher had not yet noticed the loss of the saver.
    EXPECT_TRUE(waitUntil([&] {
        return x11.answer(xcb_get_window_attributes_reply, xcb_get_window_attributes(x11, substitute))
                   ->all_event_masks &
               XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    })) << "it has looked for it";
    EXPECT_TRUE(state.isLocked());
    xcb_destroy_window(x11, substitute);
    x11.sync();
    EXPECT_TRUE(waitUntil([&] { return !state.isLocked(); }));
}

TEST(SessionWatcher, HearsOfALockFromXScreenSaver) {
    SleepAndLock state;
    const SessionWatcher watcher(state);
    const X11Connection x11;
    // Writes three 32-bit values, of which only the first varies: the atom of the status, or 0 for
    // null. The length counts values and not bytes, hence std::size.
    const auto become = [&](const char *status) {
        const quint32 values[] = {status ? x11.atom(status) : 0, 1798433992, 0};
        xcb_change_property(x11, XCB_PROP_MODE_REPLACE, x11.root(), x11.atom("_SCREENSAVER_STATUS"), XCB_ATOM_INTEGER,
                            32, std::size(values), values);
        x11.sync();
    };
    const xcb_window_t saver = createWindow(x11, "_SCREENSAVER_VERSION", "6.06");
    become("LOCK");
    EXPECT_TRUE(waitUntil([&] { return state.isLocked(); }));
    become("BLANK");
    EXPECT_TRUE(waitUntil([&] { return !state.isLocked(); })) << "only dark";
    become("LOCK");
    EXPECT_TRUE(waitUntil([&] { return state.isLocked(); }));
    // Only the window goes. The root window still says LOCK, so the unlock has to come from the
    // loss of the window.
    xcb_destroy_window(x11, saver);
    x11.sync();
    EXPECT_TRUE(waitUntil([&] { return !state.isLocked(); })) << "it was ended, and its status is still there";
    // A property of the root window outlives the client that set it, so LOCK is cleared here for
    // whatever looks at this display next.
    become(nullptr);
}
