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
    stayConnected(3600ms);
    EXPECT_TRUE(device.takeWritten().contains(resetLine));
    EXPECT_TRUE(isAsNew());
}

TEST_F(DeviceResetTest, StoresNothingMoreOfASlowDevice) {
    resetAll();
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
