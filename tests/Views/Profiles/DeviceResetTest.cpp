/*
 * Checks the reset, which tells the device to empty itself and wipes what this computer has
 * stored. Tapping the button starts a delay of 500 ms on the test clock, after which the message
 * is sent and the data goes, whether or not the screen is still open. The tests disturb this with
 * a busy, slow or missing device, and then check that a profile made afterwards survives.
 */
#include "Views/Onboarding/OnBoardIndicatorScreen.h"
#include "Views/ScreenTest.h"
#include "Views/Settings/Device/ResetScreen.h"
#include "Views/TestWindow.h"

namespace {

const QByteArray resetLine = R"({"method":"create","dataType":"DeviceResetData","deviceResetData":true})"
                             "\n";

} // namespace

class DeviceResetTest : public ScreenTest {
protected:
    DeviceResetTest() {
        startAtHome();
        // Gives the reset a preference to wipe, which isAsNew looks for.
        preferences.setValue("selectedAccuracy", "Accurate");
    }

    void resetAll() { openMenu<ResetScreen>("Reset").resetAllTapped(); }

    bool isAsNew() {
        return !constants.currentUser() && users.getAllUsers().isEmpty() && tables.mic.fetchAll().isEmpty() &&
               preferences.value<QString>("selectedAccuracy").isEmpty();
    }
};

TEST_F(DeviceResetTest, HandsTheKeyboardToTheHarmlessButtonOfEachPage) {
    TestWindow window(*this);
    openMenu<ResetScreen>("Reset");
    window.find("CONTINUE")->forceActiveFocus(Qt::TabFocusReason);
    for (const char *next : {"NOT NOW", "CONTINUE"}) {
        window.press(Qt::Key_Return);
        clock.advance(100ms);
        EXPECT_TRUE(waitUntil([&] { return window.focused() == next; })) << next;
    }
}

TEST_F(DeviceResetTest, ADoubleClickTurnsOnePage) {
    TestWindow window(*this);
    auto &screen = openMenu<ResetScreen>("Reset");
    window.click("CONTINUE");
    clock.advance(100ms);
    ASSERT_TRUE(screen.isContinueTap);
    // The second click of a double click falls on the button that has just appeared in the same
    // place, and must not turn the page back.
    window.clickAt(window.centreOf("NOT NOW")); // which is where the first button was
    EXPECT_TRUE(screen.isContinueTap);
    window.click("NOT NOW");
    EXPECT_FALSE(screen.isContinueTap);
}

TEST_F(DeviceResetTest, RunsToItsEndWhenTheScreenIsLeft) {
    resetAll();
    openMenu<Screen>("Home");
    clock.advance(499ms);
    EXPECT_FALSE(isAsNew());
    clock.advance(1ms);
    EXPECT_TRUE(device.takeWritten().contains(resetLine));
    EXPECT_TRUE(isAsNew());
    EXPECT_EQ(navigation.path(), QList({ScreenType::bluetoothScan}));
}

TEST_F(DeviceResetTest, WaitsForAPictureThatHoldsItsMessageUp) {
    hub.beginImageTransfer();
    resetAll();
    // Well past the 500 ms the message is still held up, and the link has to stay open so that it
    // can be sent at all.
    stayConnected(2s);
    EXPECT_FALSE(device.takeWritten().contains(resetLine));
    EXPECT_TRUE(link.isConnected());
    hub.endImageTransfer();
    clock.advance(100ms);
    EXPECT_TRUE(device.takeWritten().contains(resetLine));
    EXPECT_TRUE(isAsNew());
}

TEST_F(DeviceResetTest, DoesNotWaitForEverForARecording) {
    hub.beginRecording();
    resetAll();
    // Nothing ends the recording here, so the message has to go out in spite of it.
    stayConnected(3600ms);
    EXPECT_TRUE(device.takeWritten().contains(resetLine));
    EXPECT_TRUE(isAsNew());
}

TEST_F(DeviceResetTest, StoresNothingMoreOfASlowDevice) {
    resetAll();
    // Writing must be blocked before the 500 ms are over, or the message would be gone already.
    // What the device reports in the meantime must not fill the emptied tables again, which
    // isAsNew sees in the mic table.
    device.holdWrites(true);
    clock.advance(500ms);
    device.sendLine(toLine(MicDataModel{"create", "MicData", {{1, true, true, false}}}));
    settle();
    device.holdWrites(false);
    EXPECT_TRUE(device.expect("DeviceResetData"));
    EXPECT_TRUE(waitUntil([&] { return isAsNew(); }));
}

TEST_F(DeviceResetTest, WipesThisComputerAlsoWithoutADevice) {
    resetAll();
    device.unplug();
    clock.advance(500ms);
    EXPECT_TRUE(isAsNew());
}

class SlowDeviceResetTest : public DeviceResetTest {
protected:
    // The person gives a name as soon as it is asked for, and the emptied device takes its time to say that it is.
    void expectTheNewProfileToLast() {
        const auto answerFor = [this](Clock::Duration duration) {
            for (; duration > 0s; duration -= 500ms) {
                stayConnected(500ms);
                if (navigation.path().constLast() != ScreenType::onBoardIndicator)
                    continue;
                auto &screen = dynamic_cast<NameEnterScreen &>(as<OnBoardIndicatorScreen>().nameEnter);
                screen.enterName(QString("Answer %1").arg(++answers));
                screen.submitName();
                settle();
            }
        };
        // Lets the reset finish and the old link close before the device shows up again.
        clock.advance(1500ms);
        introduceDevice();
        answerFor(8s);
        ASSERT_TRUE(link.isConnected());
        reportDeviceData(false, false);
        answerFor(8s);
        EXPECT_EQ(navigation.path().constLast(), ScreenType::sideMenuView);
        // The counter runs on through both rounds. If the late report of an empty device threw the
        // new profile away, the name would be asked for again and the user would be called Answer
        // 2.
        EXPECT_EQ(users.getAllUsers().value(0).name, "Answer 1");
    }

    int answers = 0;
};

TEST_F(SlowDeviceResetTest, KeepsTheProfileThatFollowsTheLastOne) {
    profiles.deleteProfile(*constants.currentUserId());
    expectTheNewProfileToLast();
}

TEST_F(SlowDeviceResetTest, KeepsTheProfileThatFollowsAFactoryReset) {
    resetAll();
    expectTheNewProfileToLast();
}
