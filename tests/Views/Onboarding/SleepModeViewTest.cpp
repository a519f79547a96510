/*
 * Checks what ends the sleep screen: a device that comes back, a line from a device that stayed
 * attached, or an unlocked computer. sleep() puts the screen on top of whatever is open and
 * empties the device's record, so the tests see just what waking up writes. With a stored profile
 * the way leads to the main screen, and without one to the connection screen.
 */
#include "Link/ConnectedData.h"
#include "Views/ScreenTest.h"

class SleepModeViewTest : public ScreenTest {
protected:
    // The default profile is what lets expectAwake() count on the main screen.
    SleepModeViewTest() { users.insertUser({.id = 1, .name = "Marie", .isDefaultUser = true}); }

    void sleep() {
        constants.sleepMode = true;
        navigation.push(ScreenType::sleepModeView);
        settle();
        device.takeWritten();
    }

    void expectAwake() {
        EXPECT_EQ(navigation.path(), QList({ScreenType::sideMenuView}));
        EXPECT_FALSE(constants.sleepMode);
        EXPECT_FALSE(constants.isSleepModeFlowActive);
    }

    const QByteArray awake = R"({"method":"status","dataType":"SleepModeData","sleepMode":false})";
};

TEST_F(SleepModeViewTest, ConnectsADeviceThatComesBack) {
    open(ScreenType::sideMenuView);
    sleep();
    EXPECT_TRUE(constants.isSleepModeFlowActive);
    clock.advance(1min);
    connectDevice();
    // Taking empties the record, so it is taken once and all three counts look at the same bytes.
    const QByteArray written = device.takeWritten();
    EXPECT_EQ(written.count(toLine(connectedData(false))), 1) << "the link's own";
    EXPECT_EQ(written.count(toLine(connectedData(true))), 1) << "the screen's";
    EXPECT_EQ(written.count(awake), 1);
    expectAwake();
}

TEST_F(SleepModeViewTest, EndsWhenTheDeviceSaysSo) {
    const QByteArray asleep = R"({"method":"status","dataType":"SleepModeData","sleepMode":true})";
    // Each pair holds the line that ends the sleep and what must be written in answer to it.
    const std::pair<QByteArray, QByteArray> cases[] = {
        {awake, ""},
        {"ANDROID_CONNECTED_ACK", awake},
        {"ANDROID-HANDSHAKE", "MAC-HANDSHAKE\n"},
    };
    open(ScreenType::bluetoothScan);
    connectDevice();
    for (const auto &[line, answer] : cases) {
        sleep();
        // Neither a report that the device is asleep nor one without the sleepMode field may wake
        // the screen. Only the line sent after them does.
        device.sendLine(asleep);
        device.sendLine(R"({"dataType":"SleepModeData"})");
        settle();
        EXPECT_EQ(navigation.path().constLast(), ScreenType::sleepModeView);
        device.sendLine(line);
        settle();
        expectAwake();
        EXPECT_TRUE(device.takeWritten().contains(answer)) << line.constData();
    }
}

TEST_F(SleepModeViewTest, GoesOnTryingAfterTheComputerWasLocked) {
    open(ScreenType::sideMenuView);
    sleepAndLock.setLocked(true);
    // Just plugged in and not connected, because the locked computer refuses the requests.
    // introduceDevice() completes the connection after the unlocking.
    device.plug();
    settle();
    sleep();
    // Long enough for several attempts to fail. They must not use up the screen's will to try,
    // since the unlocking alone doesn't replug the device.
    clock.advance(12s); // every request is refused
    sleepAndLock.setLocked(false);
    clock.advance(2s);
    introduceDevice();
    expectAwake();
}

TEST_F(SleepModeViewTest, LeadsToTheFirstConnectionWhenThereIsNoProfile) {
    open(ScreenType::sideMenuView);
    sleep();
    connectDevice();
    reportDeviceData(false, false); // another device, which is empty
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));

    sleep(); // during the name's entry
    device.sendLine(awake);
    stayConnected(1s);
    // Waking must lead back to setting up the new device and not to a main screen without a
    // profile.
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));
    EXPECT_EQ(as<Screen>().property("connectionStatusText"), "Setting up new device...");
}
