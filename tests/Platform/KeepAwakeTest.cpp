/*
 * Checks that a KeepAwake holds both the login manager and the desktop's portal while it lives,
 * and that neither its making nor its end depends on an answer from the portal. BusyPortal takes
 * the portal's name on the session bus and turns the calls it gets into one flag. The test makes
 * the KeepAwake on another thread, waits until both holds show, then destroys it and waits until
 * both are gone.
 */
#include "Platform/Session/KeepAwake.h"
#include "support/TestClock.h"
#include "support/TestLoginManager.h"

#include <gtest/gtest.h>

#include <QDBusArgument>
#include <QDBusVirtualObject>

#include <future>

namespace {

// The desktop's portal while it is too busy to answer.
class BusyPortal : public QDBusVirtualObject {
public:
    BusyPortal() {
        bus.registerVirtualObject("/org/freedesktop/portal/desktop", this, QDBusConnection::SubPath);
        bus.registerService("org.freedesktop.portal.Desktop");
    }
    ~BusyPortal() override { QDBusConnection::disconnectFromBus(bus.name()); }

    bool isPersonHeld = false;

    QString introspect(const QString &) const override { return {}; }

    bool handleMessage(const QDBusMessage &call, const QDBusConnection &) override {
        // No reply ever follows, so a caller that blocks on one is stuck until its own timeout.
        call.setDelayedReply(true);
        if (call.member() == "Inhibit") {
            // The options come last in the call. The token in them later ends the path of the
            // request, so with the token "abc" a Close on ".../abc" clears the flag and a Close on
            // another path doesn't.
            token = qdbus_cast<QVariantMap>(call.arguments().constLast())["handle_token"].toString();
            isPersonHeld = true;
        } else if (call.member() == "Close" && call.path().endsWith('/' + token)) {
            isPersonHeld = false;
        }
        return true;
    }

private:
    QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "portal");
    QString token;
};

} // namespace

TEST(KeepAwake, HoldsTheComputerAndThePersonForAsLongAsItLives) {
    const TestLoginManager loginManager;
    const BusyPortal portal;
    auto asking = std::async([] { return std::optional<KeepAwake>(std::in_place, "Flashing", KeepAwake::ending); });
    ASSERT_TRUE(waitUntil([&] { return asking.wait_for(0s) == std::future_status::ready; }));
    std::optional<KeepAwake> awake = asking.get();
    EXPECT_TRUE(waitUntil([&] { return portal.isPersonHeld; }));
    EXPECT_TRUE(loginManager.isKeptAwake());
    EXPECT_TRUE(loginManager.heldUp.contains("shutdown") && loginManager.heldUp.contains("handle-lid-switch"));
    awake.reset();
    EXPECT_TRUE(waitUntil([&] { return !loginManager.isKeptAwake() && !portal.isPersonHeld; }));
}
