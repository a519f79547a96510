/*
 * Plays sleep reports of a device to the hub and moves a test clock by hand, to show when the
 * sleep view is opened: six seconds after the first report, unless the device wakes before that.
 */
#include "Hub/SleepReport.h"
#include "Base/MainQueue.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

TEST(SleepReport, BringsUpTheScreenOnceTheDeviceHasSleptForSixSeconds) {
    CapturedLog log;
    TestClock clock;
    MainQueue main;
    AppConstants constants;
    Listeners changes;
    NavigationManager navigation(main, changes);
    navigation.start([](ScreenType) { return std::make_unique<Screen>(); });
    DataCentralManager hub(main, [](const QByteArray &) {});
    const SleepReport report(hub, constants, navigation, clock, main);
    const auto sleeps = [&](const char *value) {
        hub.processReceivedMessage(
            QByteArray(R"({"method":"status","dataType":"SleepModeData","sleepMode":VALUE})").replace("VALUE", value));
    };

    sleeps("true");
    clock.advance(5s);
    sleeps("false"); // awake again in time
    clock.advance(5s);
    EXPECT_TRUE(navigation.path().isEmpty());

    sleeps("true");
    clock.advance(3s);
    sleeps("true"); // a repetition starts nothing anew
    // Three and three seconds make six since the first report. Had the repetition restarted the
    // wait, three would count here and the path would still be empty.
    clock.advance(3s);
    EXPECT_EQ(navigation.path(), QList<ScreenType>({ScreenType::sleepModeView}));
    EXPECT_TRUE(constants.isSleepModeFlowActive);
}
