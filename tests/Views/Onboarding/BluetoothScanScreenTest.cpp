/*
 * Drives the connection screen with a virtual USB device and a test clock, and checks the status
 * text, the loading and greeting flags and the navigation path after each step. The constructor
 * opens the screen while no device is there, so each test begins by waiting for one. A test then
 * connects a device, reports what data it holds and moves the clock to let the delayed steps
 * happen. A report of (true, false) means a sync under way, (true, true) a finished one and
 * (false, false) an empty device that has to be set up.
 */
#include "Views/Onboarding/BluetoothScanScreen.h"
#include "Views/ScreenTest.h"

class BluetoothScanScreenTest : public ScreenTest {
protected:
    BluetoothScanScreenTest() { open(ScreenType::bluetoothScan); }

    // Looked up anew on each call and not kept, because a test may replace the screen, and the
    // helpers below must then read the new one.
    BluetoothScanScreen &screen() { return as<BluetoothScanScreen>(); }
    QString status() { return screen().connectionStatusText; }
    bool isLoading() { return screen().usbScanUIViewModel.showLoadingScreen; }
    bool isGreeting() { return screen().usbScanUIViewModel.showHelloScreen; }
};

TEST_F(BluetoothScanScreenTest, FollowsADeviceWithDataToTheMainScreen) {
    // Set by hand to stand for an arrival after a lost device. The connection must clear it again,
    // which is checked further down.
    constants.isRecoveringToBluetoothScanAfterDisconnect = true;
    EXPECT_EQ(status(), "Connecting...") << "its own reset is taken for a lost device";
    clock.advance(5s);
    EXPECT_EQ(status(), "Please Connect the USB cable to Velmora to proceed.");

    connectDevice();
    EXPECT_EQ(status(), "Connected — waiting for device data...");
    EXPECT_TRUE(isLoading());
    EXPECT_FALSE(constants.isRecoveringToBluetoothScanAfterDisconnect);

    reportDeviceData(true, false);
    EXPECT_EQ(status(), "Syncing data...");
    EXPECT_TRUE(isLoading());

    reportDeviceData(true, true);
    EXPECT_EQ(status(), "Sync complete!");
    // A late report of unfinished data must not take back the completed sync or stop the move that
    // is already due.
    reportDeviceData(true, false);
    EXPECT_EQ(status(), "Sync complete!");
    clock.advance(150ms);
    // The main screen stands alone in the path, so nobody can go back from it to the connection
    // screen.
    EXPECT_EQ(navigation.path(), QList({ScreenType::sideMenuView}));
    EXPECT_EQ(constants.usbAutoConnectScope, UsbAutoConnectScope::none);
}

TEST_F(BluetoothScanScreenTest, GreetsANewDeviceAfterTwoSeconds) {
    connectDevice();
    reportDeviceData(false, false);
    EXPECT_EQ(status(), "Setting up new device...");
    // 1900 ms and then 100 ms hold the greeting to its two seconds from both sides.
    clock.advance(1900ms);
    EXPECT_FALSE(isGreeting());
    clock.advance(100ms);
    EXPECT_TRUE(isGreeting());
    EXPECT_FALSE(isLoading());
    // The next screen is pushed on top of this one, which stays in the path. The pop below depends
    // on that.
    clock.advance(1800ms);
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan, ScreenType::onBoardIndicator}));

    // A person who comes back goes on from where the device is.
    navigation.pop();
    clock.advance(2s);
    EXPECT_TRUE(isGreeting());
}

TEST_F(BluetoothScanScreenTest, ForgetsADeviceThatIsUnplugged) {
    connectDevice();
    reportDeviceData(false, false);
    // The unplugging falls into the middle of the two seconds. The clock then runs to 3 s, past
    // the moment when the greeting was due, so a timer left running would show up here.
    clock.advance(1s);
    device.unplug();
    clock.advance(2s);
    EXPECT_EQ(status(), "Please Connect the USB cable to Velmora to proceed.");
    EXPECT_FALSE(isLoading());
    EXPECT_FALSE(isGreeting()) << "there is no device to greet";

    // The same report counts again for a new connection.
    connectDevice();
    reportDeviceData(false, false);
    clock.advance(2s);
    EXPECT_TRUE(isGreeting());
    // This time the greeting is already on show and the move to the next screen is pending. Two
    // seconds are more than the 1800 ms it takes, so the unchanged path proves that the move was
    // dropped.
    device.unplug();
    clock.advance(2s);
    EXPECT_FALSE(isGreeting());
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));
}

TEST_F(BluetoothScanScreenTest, TakesUpAConnectionThatIsThereAlready) {
    connectDevice();
    reportDeviceData(true, true);
    clock.advance(1s);
    // The new screen gets no report of its own. It has to find the finished sync in the state that
    // is there when it opens.
    navigation.replace(ScreenType::bluetoothScan);
    settle();
    EXPECT_EQ(status(), "Sync complete!");
    clock.advance(1s);
    EXPECT_EQ(navigation.path(), QList({ScreenType::sideMenuView}));
}

TEST_F(BluetoothScanScreenTest, WaitsForADeviceThatLeavesAtTheLastMoment) {
    connectDevice();
    reportDeviceData(true, true);
    // The sync is complete, but the short delay before the main screen has not passed yet. Losing
    // the device in that gap must cancel the move.
    device.unplug();
    clock.advance(1s);
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));

    connectDevice();
    link.resetConnection(); // main hears of it before the next screen appears
    navigation.replace(ScreenType::sideMenuView);
    settle();
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));
}

TEST_F(BluetoothScanScreenTest, GoesOnAfterABreakRightBehindTheSync) {
    connectDevice();
    reportDeviceData(true, true);
    sync.noteFailure(); // which begins the connection anew; the device's application goes on
    clock.advance(5s);
    // The identity line is sent alone, without connectDevice(), because the device's application
    // did not start again. The sync has to finish from this line and the next report.
    device.sendLine(R"({"method":"update","dataType":"DeviceIdentity","deviceIdentity":"D1"})");
    settle();
    reportDeviceData(true, true);
    clock.advance(1s);
    EXPECT_EQ(navigation.path(), QList({ScreenType::sideMenuView}));
}

TEST_F(BluetoothScanScreenTest, SaysWhyADeviceThatIsAttachedCannotBeUsed) {
    UsbDescription withoutRule = VirtualDevice::velmora;
    // The device appears on the bus, but opening it fails. The screen must therefore explain the
    // obstacle and not ask for a cable that is plugged in.
    withoutRule.openError = -3;
    UsbDevice forbidden(bus, withoutRule);
    forbidden.plug();
    // Four looks, 3 s apart, show that the message holds through repeated attempts and does not
    // alternate with another one.
    for (int looks = 0; looks < 4; ++looks) {
        clock.advance(3s);
        EXPECT_TRUE(status().contains("70-velmora.rules"));
    }
    forbidden.unplug();
    settle();
    EXPECT_EQ(status(), "Please Connect the USB cable to Velmora to proceed.");
}

TEST_F(BluetoothScanScreenTest, WaitsWhileAnotherProgramHasTheDevice) {
    UsbDevice accessory(bus, UsbDevice::accessory);
    accessory.plug();
    // A second bus object plays the other program. It keeps the device open for as long as "taken"
    // lives.
    UsbBus anothers;
    // The list can still be empty at first, and the next line reads its element 0.
    ASSERT_TRUE(waitUntil([&] { return !anothers.devices().isEmpty(); }));
    auto taken = anothers.open(anothers.devices()[0]);
    ASSERT_TRUE(taken);
    for (int looks = 0; looks < 4; ++looks) {
        clock.advance(3s);
        EXPECT_TRUE(status().contains("in use by another program")) << status().toStdString();
    }
    // Gives the device free without any replugging, so the screen has to try again by itself to
    // get it within the next 3 s.
    taken.reset();
    clock.advance(3s);
    EXPECT_EQ(status(), "Connecting...");
    EXPECT_TRUE(accessory.takeWritten().contains("MAC_APP_STARTED"));
}

TEST_F(BluetoothScanScreenTest, AsksForNoCableThatIsIn) {
    device.plug(); // its application doesn't answer
    // Without a device the request for the cable is there after 5 s, as the first test shows. Here
    // 12 s pass, and it must not appear because the cable is in.
    for (int looks = 0; looks < 4; ++looks) {
        clock.advance(3s);
        EXPECT_EQ(status(), "Connecting...");
    }
    device.unplug();
    clock.advance(2s);
    EXPECT_EQ(status(), "Please Connect the USB cable to Velmora to proceed.");
}

TEST_F(BluetoothScanScreenTest, StaysAndSendsNothingBackWhenTheDataCannotBeStored) {
    connectDevice();
    reportDeviceData(true, false);
    device.sendLine(toLine(UserBTModel{"create", "UserData", {{.id = 7, .name = "Alice", .isDefaultUser = true}}}));
    settle();
    // Throws away what was written so far, so that the last check sees just what follows the
    // failed storing.
    device.takeWritten();
    // SQLite refuses every write on this connection from here on, while reading still works. The
    // profile above is stored already, but the two lists below can't be.
    db.run("PRAGMA query_only = 1;");
    device.sendLine(toLine(PersonalizeSyncDataModel{"create", "PersonalizeData", {{.userId = 7}}}));
    device.sendLine(toLine(ApplicationBTModel{"create", "ApplicationData", {{7, {{.applicationId = 2}}}}}));
    reportDeviceData(true, true);
    stayConnected(2s);
    EXPECT_TRUE(status().contains("could not be stored"));
    EXPECT_FALSE(isLoading());
    // Heartbeats go out in any case and are taken out first. Anything left would be data sent to
    // the device from an incomplete store.
    EXPECT_EQ(device.takeWritten().replace("HEARTBEAT_FROM_MAC\n", ""), "");
}
