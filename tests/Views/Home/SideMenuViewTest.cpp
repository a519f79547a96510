/*
 * Follows the side menu screen from a fresh connection: which row and user it shows, when a lost
 * device leads back to the connection screen, and which flags hold that back. The fixture replaces
 * the connection screen with the menu, so that the menu stands alone in the path. Tests then
 * change the shared state in `constants`, `preferences` or the device, move the test clock forward
 * where time matters, and read the path, the flags or the log. The last test stands on the base
 * fixture and makes its own start.
 */
#include "Views/Home/HomeMainScreen.h"
#include "Views/ScreenTest.h"

class SideMenuViewTest : public ScreenTest {
protected:
    // The person has gone from the connection to the main window.
    SideMenuViewTest() {
        open(ScreenType::bluetoothScan);
        connectDevice();
        navigation.replace(ScreenType::sideMenuView);
        settle();
        // The result is dropped, because lines logged during the connection must not count in a
        // test.
        log.take();
    }

    // Compares the whole path, so a screen pushed on top of the menu makes this false too.
    bool isHere() { return navigation.path() == QList({ScreenType::sideMenuView}); }
    int linesWith(const char *text) {
        const auto lines = log.take();
        return std::ranges::count_if(lines, [&](const QByteArray &line) { return line.contains(text); });
    }
};

TEST_F(SideMenuViewTest, BeginsAtHomeAndGoesOnWhereThePersonWasWithTheFirstDefaultUser) {
    EXPECT_EQ(sideMenu.selectedMenuItem(), "Home");
    EXPECT_EQ(constants.currentUser(), std::nullopt);
    users.insertUser({.name = "Anna"});
    // Ben and Cleo are both default users and the first of them is expected. Anna comes before
    // them without being one, so order alone does not decide.
    users.insertUser({.name = "Ben", .isDefaultUser = true});
    users.insertUser({.name = "Cleo", .isDefaultUser = true});
    constants.sleepMode = true;
    constants.isSleepModeFlowActive = true;
    sideMenu.selectMenuItem("Inputs");

    // Leaves the menu and comes back. The checks below are about that return: the row stays, while
    // the sleep flags set above are cleared.
    navigation.push(ScreenType::onBoardIndicator);
    settle();
    navigation.pop();
    settle();
    EXPECT_EQ(sideMenu.selectedMenuItem(), "Inputs");
    EXPECT_EQ(constants.currentUser()->name, "Ben");
    EXPECT_FALSE(constants.sleepMode);
    EXPECT_FALSE(constants.isSleepModeFlowActive);
}

TEST_F(SideMenuViewTest, ADeviceThatIsLostLeadsBackToTheConnectionOnce) {
    constants.sleepMode = true;
    device.unplug();
    clock.advance(1s);
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));
    // A second navigation would leave the same path, so the log has to show that there was one.
    EXPECT_EQ(linesWith("Navigating to BluetoothScanScreen"), 1);
    EXPECT_TRUE(constants.isRecoveringToBluetoothScanAfterDisconnect);
    EXPECT_FALSE(constants.sleepMode);
}

TEST_F(SideMenuViewTest, ADeviceThatPausesLeadsBackWithTheCableAttached) {
    // Nothing is unplugged here; a minute without word from the device is enough.
    clock.advance(1min);
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));
    EXPECT_TRUE(usbMonitor.aoaConnected());
}

TEST_F(SideMenuViewTest, NobodyIsSentAwayWhileTheDeviceIsUpdated) {
    preferences.setValue("isMtSocUpdating", true);
    device.unplug();
    clock.advance(1s);
    EXPECT_TRUE(isHere());
    EXPECT_GE(linesWith("🔧 Device firmware update in progress — skipping BluetoothScan recovery ("), 1);
}

TEST_F(SideMenuViewTest, NobodyIsSentAwayWhileTheDeviceSleeps) {
    constants.isSleepModeFlowActive = true;
    device.unplug();
    clock.advance(1s);
    EXPECT_TRUE(isHere());
    EXPECT_GE(linesWith("🌙 Sleep mode active — skipping BluetoothScan recovery ("), 1);
}

TEST_F(SideMenuViewTest, TheHomeScreenShowsItsNoticeAndLeadsOn) {
    // A cast to a reference throws when another view is selected, so the test cannot go on with a
    // null pointer.
    auto &home = dynamic_cast<HomeMainScreen &>(*sideMenu.selectedView());
    home.openPlugins();
    EXPECT_TRUE(home.showCommingSoonDialogue);
    home.closePlugins();
    EXPECT_FALSE(home.showCommingSoonDialogue);
    home.open("Nav Swipe Game");
    EXPECT_EQ(sideMenu.selectedMenuItem(), "Nav Swipe");
}

TEST_F(SideMenuViewTest, EachScreenHasItsRowAndWidth) {
    // `id` is what is asked for and `row` what the menu then marks: "InputMic" leads to "Inputs".
    struct Case {
        const char *id, *row;
        bool isWide;
    };
    for (const Case &test :
         {Case{"Home", "Home", true}, Case{"Applications", "Applications", false},
          Case{"Rapid Task Update", "Rapid Tasks", false}, Case{"InputMic", "Inputs", false},
          Case{"Nav Swipe Navbar", "Nav Swipe", false}, Case{"PersonalizeFromRapid", "Personalize", false},
          Case{"Sound & Haptics", "Sound & Haptics", true}, Case{"Reset", "Reset", true}}) {
        sideMenu.selectMenuItem(test.id);
        EXPECT_EQ(sideMenu.selectedMenuItem(), test.row);
        EXPECT_EQ(sideMenu.isWide(), test.isWide) << test.id;
    }
}

TEST_F(ScreenTest, AConnectedDeviceStaysSoAtHome) {
    startAtHome();
    stayConnected(1min);
    EXPECT_EQ(navigation.path(), QList({ScreenType::sideMenuView}));
    EXPECT_EQ(constants.currentUser()->name, "Marie");
    EXPECT_TRUE(hub.hasReceiver());
}
