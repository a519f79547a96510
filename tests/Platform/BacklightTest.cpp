#include "Platform/Windows/Backlight.h"
#include "Base/MainQueue.h"
#include "Base/SerialQueue.h"
#include "support/TestClock.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

#include <QDBusConnection>

// The part of the login service that sets a brightness.
class LoginSession : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.login1.Session")

public:
    LoginSession() {
        bus.registerObject("/org/freedesktop/login1/session/auto", this, QDBusConnection::ExportAllSlots);
        EXPECT_TRUE(bus.registerService("org.freedesktop.login1"));
    }
    ~LoginSession() override {
        bus.unregisterService("org.freedesktop.login1");
        bus.unregisterObject("/org/freedesktop/login1/session/auto");
    }

    QString asked;

public Q_SLOTS:
    void SetBrightness(const QString &subsystem, const QString &name, uint level) {
        asked = subsystem + " " + name + " " + QString::number(level);
    }

private:
    QDBusConnection bus = QDBusConnection::sessionBus();
};

class BacklightTest : public testing::Test {
protected:
    const TestFiles files{{"a_raw/type", "raw\n"},
                          {"a_raw/max_brightness", "1000\n"},
                          {"a_raw/brightness", "100\n"},
                          {"b_firmware/type", "firmware\n"},
                          {"b_firmware/max_brightness", "20\n"},
                          {"b_firmware/brightness", "10\n"},
                          {"b_firmware/actual_brightness", "10\n"}};
    Backlight backlight{files.path()};
};

TEST_F(BacklightTest, UsesTheDeviceThatTheKernelPrefers) {
    EXPECT_EQ(backlight.brightness(), 0.5f);
    EXPECT_FALSE(backlight.setBrightness(0.249f));
    EXPECT_EQ(backlight.brightness(), 0.25f);
}

TEST_F(BacklightTest, AsksTheLoginServiceToWrite) {
    LoginSession session;
    std::error_code error;
    SerialQueue queue("test");
    queue.post([&] { error = backlight.setBrightness(1); });
    settle();
    EXPECT_FALSE(error);
    EXPECT_EQ(session.asked, "backlight b_firmware 20");
    EXPECT_EQ(backlight.brightness(), 0.5f);
}

TEST_F(BacklightTest, HearsOfAChange) {
    MainQueue main;
    int changes = 0;
    const Subscription subscription = backlight.changes.add(main, [&] { ++changes; });
    files.write("b_firmware/actual_brightness", "5\n");
    EXPECT_TRUE(waitUntil([&] { return changes > 0; }));
}

TEST(Backlight, IsUnknownWithoutOne) {
    const TestFiles none{};
    Backlight backlight(none.path());
    EXPECT_EQ(backlight.brightness(), 0);
    EXPECT_TRUE(backlight.setBrightness(1)) << "no error";
}

#include "BacklightTest.moc"
