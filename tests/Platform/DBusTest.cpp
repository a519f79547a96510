/*
 * Asks the session bus itself through DBus::ask, first from several threads that share one
 * connection, then once for a map. The answers have to be invalid for a refused call and empty
 * when read as a type that doesn't fit.
 */
#include "Platform/DBus.h"

#include <gtest/gtest.h>

#include <thread>

// With Qt's own blocking call, several refusals at once would damage the connection.
TEST(DBus, SeveralThreadsAskOnOneConnection) {
    const auto ask = [bus = QDBusConnection::sessionBus()](const char *method) {
        return DBus::ask(bus, "org.freedesktop.DBus", "/", "org.freedesktop.DBus", method);
    };
    std::vector<std::jthread> threads;
    for (int count = 0; count < 4; ++count)
        threads.emplace_back([ask] {
            for (int question = 0; question < 5000; ++question)
                ASSERT_FALSE(ask("NoSuchMethod").isValid());
        });
    // Clearing joins the threads, so the last question comes after all 20000 refusals.
    threads.clear();
    EXPECT_TRUE(ask("GetId").isValid());
}

TEST(DBus, ReadsNothingThatIsOfAnotherTypeThanExpected) {
    const auto bus = QDBusConnection::sessionBus();
    const QString dbus = "org.freedesktop.DBus";
    const QVariant map = DBus::ask(bus, dbus, "/", dbus, "GetConnectionCredentials", {bus.baseService()});
    EXPECT_TRUE(DBus::valueOf<QVariantMap>(map).contains("ProcessID"));
    EXPECT_TRUE(DBus::valueOf<QList<uint>>(map).isEmpty());
    EXPECT_TRUE(DBus::valueOf<QVariantMap>("text").isEmpty());
}
