/*
 * Checks the timing of the greeting and what it does when the device is unplugged. greet() builds
 * the path by hand, with the connection screen below the greeting, so there is a screen to fall
 * back to. A loss normally leads back there, but not during the sleep flow or when no profile is
 * left.
 */
#include "Views/ScreenTest.h"

class HelloScreenTest : public ScreenTest {
protected:
    // The greeting, with a device attached and a profile stored.
    void greet() {
        users.insertUser({.name = "Marie"});
        open(ScreenType::bluetoothScan);
        connectDevice();
        navigation.push(ScreenType::helloScreen);
        settle();
        log.take();
    }

    bool showsBar() { return navigation.topmost()->property("showBar").toBool(); }
};

TEST_F(HelloScreenTest, LeadsOnWhenTheLinesHaveFlownOff) {
    greet();
    EXPECT_FALSE(showsBar());
    clock.advance(250ms);
    EXPECT_TRUE(showsBar());
    clock.advance(500ms);
    EXPECT_FALSE(showsBar());
    // 250, 500 and 1049 ms add up to 1799 ms, when the greeting must still be on top.
    clock.advance(1049ms);
    EXPECT_EQ(navigation.path().constLast(), ScreenType::helloScreen);
    clock.advance(5s);
    // The first entry is the connection screen. Even after 5 s more the next screen has been
    // pushed just once.
    EXPECT_EQ(navigation.path().sliced(1), QList({ScreenType::helloScreen, ScreenType::onBoardIndicator}));
}

TEST_F(HelloScreenTest, GoesBackToTheConnectionWhenTheDeviceIsUnplugged) {
    greet();
    // Early enough that the move to the next screen is still pending. The 5 s at the end show that
    // the loss has cancelled it.
    clock.advance(1s);
    constants.sleepMode = true;
    device.unplug();
    settle();
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));
    EXPECT_TRUE(constants.isRecoveringToBluetoothScanAfterDisconnect);
    EXPECT_FALSE(constants.sleepMode);
    clock.advance(5s);
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan})) << "the greeting went on";
}

TEST_F(HelloScreenTest, StaysWhereTheLossOfTheDeviceIsExpected) {
    const std::pair<std::function<void()>, const char *> cases[] = {
        {[this] { constants.isSleepModeFlowActive = true; }, "🌙 Sleep mode active"},
        {[this] { users.replaceAll({}); }, "🔄 Post-reset disconnect"},
    };
    greet();
    for (const auto &[prepare, reason] : cases) {
        // Each case starts from a fresh path and connection, since the one before has unplugged
        // the device.
        navigation.replace(ScreenType::bluetoothScan);
        connectDevice();
        navigation.push(ScreenType::helloScreen);
        settle();
        prepare();
        log.take();
        device.unplug();
        settle();
        EXPECT_EQ(navigation.path().constLast(), ScreenType::helloScreen) << reason;
        EXPECT_TRUE(log.take().join().contains(reason)) << reason;
        // Otherwise the second case could stay because of the sleep flow and not because of its
        // missing profiles.
        constants.isSleepModeFlowActive = false;
    }
}
