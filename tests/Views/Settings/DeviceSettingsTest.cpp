/*
 * Works the switches, the DPI slider and the list of paired computers, and compares up to three
 * places after a change: what the model shows, what the row of user 1 holds, and what the
 * connected device was sent. Rows are prepared before open(), because the model reads them, or
 * makes missing ones, when its screen appears. sent() empties what the device has received, so a
 * test calls it once after opening to drop the earlier messages. The pointer tests create their
 * TestWindow before they choose the menu item.
 */
#include "SettingsScreenTest.h"
#include "Views/Settings/Device/DeviceSettingsScreen.h"
#include "Views/Settings/Device/MultiSwitchScreen.h"
#include "Views/TestWindow.h"

class DeviceSettingsTest : public SettingsScreenTest {
protected:
    DeviceSettingsViewModel &open() { return openMenu<AccessibilityScreen>("Accessibility").viewModel; }
    qint64 storedDpi() { return tables.dpi.fetchSettings(1)->value("dpiValue"); }
};

// A stored 3200 is place 3 on the slider. The other three tables are empty at this point and get
// their rows from the opening itself.
TEST_F(DeviceSettingsTest, MakesMissingRowsAndSendsAllOnOpening) {
    tables.deviceSettings.deleteAll();
    tables.mouseClick.deleteAll();
    tables.touchBlocker.deleteAll();
    store(tables.dpi, {{"dpiSettings", 1}, {"dpiValue", 3200}});
    EXPECT_EQ(open().sliderValue, 3);
    // The words after a type are the message's JSON keys, which differ from the column names, as
    // oneMin does from oneMinute. DPIData stands alone because its value is a number and sent()
    // lists only keys that are true.
    EXPECT_EQ(sent(), QStringList({"DeviceSettingsData dailScrolls displayAutoOff gyroscopeTrigger hapticEnable "
                                   "keyboardTypeing mouseClicks oneMin",
                                   "MouseClickData leftClick", "UnintentionalTouchBlockerData isEnabled", "DPIData"}));
}

TEST_F(DeviceSettingsTest, KeepsEachMasterWithItsOptions) {
    store(tables.deviceSettings, {});
    DeviceSettingsViewModel &model = open();
    // Each step starts from the state that the one before left. An option brings its master along,
    // and the last option to go takes the master with it. Colours and times exclude each other,
    // while haptic options add up. A master that returns brings back what was on when it was
    // switched off, so twoMinutes returns, whereas the first time it was the default oneMinute.
    const std::tuple<const char *, bool, const char *> steps[] = {
        {"colorFilter", true, "colorFilter grayScale"},
        {"tritanopia", true, "colorFilter tritanopia"},
        {"tritanopia", false, ""},
        {"protanopia", true, "colorFilter protanopia"},
        {"colorFilter", false, ""},

        {"displayAutoOff", true, "displayAutoOff oneMinute"},
        {"twoMinutes", true, "displayAutoOff twoMinutes"},
        {"displayAutoOff", false, ""},
        {"displayAutoOff", true, "displayAutoOff twoMinutes"},
        {"twoMinutes", false, ""},

        {"keyboardTyping", true, "hapticEnable keyboardTyping"},
        {"mouseClicks", true, "hapticEnable keyboardTyping mouseClicks"},
        {"hapticEnable", false, ""},
        {"hapticEnable", true, "hapticEnable keyboardTyping mouseClicks"},
        {"keyboardTyping", false, "hapticEnable mouseClicks"},
        {"mouseClicks", false, ""},

        {"reduceMotion", true, "reduceMotion"},
    };
    sent();
    for (const auto &[name, value, expected] : steps) {
        model.updateSetting(name, value);
        EXPECT_EQ(on(model.device), expected) << name;
        EXPECT_EQ(on(tables.deviceSettings.fetchSettings(1)), expected) << name;
        // A step sends two messages even if it changes a single column. Reading them here also
        // empties the list for the next step.
        EXPECT_EQ(sent().size(), 2) << name;
    }

    // The new model has no former choice to bring back, so the master switches on all four of its
    // options. reduceMotion is still on from the last step.
    open().updateSetting("hapticEnable", true);
    EXPECT_EQ(on(tables.deviceSettings.fetchSettings(1)),
              "dialScrolling gyroscopeTrigger hapticEnable keyboardTyping mouseClicks reduceMotion")
        << "a new screen remembers nothing";
}

// Of several exclusive options one is kept: deuteranopia before protanopia, thirtySeconds before
// twoMinutes. An option whose master is off is shown as off.
TEST_F(DeviceSettingsTest, ShowsStoredFlagsThatBreakTheRulesMended) {
    const std::pair<Settings, const char *> cases[] = {
        {{{"colorFilter", 1}}, "colorFilter grayScale"},
        {{{"colorFilter", 1}, {"protanopia", 1}, {"deuteranopia", 1}}, "colorFilter deuteranopia"},
        {{{"tritanopia", 1}, {"oneMinute", 1}}, ""},
        {{{"displayAutoOff", 1}, {"thirtySeconds", 1}, {"twoMinutes", 1}}, "displayAutoOff thirtySeconds"},
    };
    for (const auto &[row, shown] : cases) {
        store(tables.deviceSettings, row);
        EXPECT_EQ(on(open().device), shown);
        // Opening mends only what is shown. The row keeps its contradicting flags.
        EXPECT_EQ(on(tables.deviceSettings.fetchSettings(1)), on(Found<Settings>{row}));
    }
}

TEST_F(DeviceSettingsTest, HasOnePrimaryButtonAndSendsTheTouchBlockerFirst) {
    store(tables.deviceSettings, {});
    DeviceSettingsViewModel &model = open();
    sent();
    // Switching the left button off makes the right one primary, so there is no state with
    // neither.
    model.updateSetting("leftClick", false);
    EXPECT_EQ(on(tables.mouseClick.fetchSettings(1)), "rightClick");
    EXPECT_EQ(sent(), QStringList({"DeviceSettingsData", "MouseClickData rightClick"}));
    model.updateSetting("touchBlockerEnabled", false);
    // The lists are compared in order, so this fails if the touch blocker's message comes after
    // the others.
    EXPECT_EQ(sent(),
              QStringList({"UnintentionalTouchBlockerData", "DeviceSettingsData", "MouseClickData rightClick"}));
}

TEST_F(DeviceSettingsTest, SendsNothingThatWasNotStoredOrRead) {
    DeviceSettingsViewModel &model = open();
    int complaints = 0;
    QObject::connect(&databaseWatch, &DatabaseWatch::failing, [&] { ++complaints; });
    sent();
    // This is no column name, though it would read as valid SQL if it were pasted into an UPDATE.
    // It has to be turned down as a whole.
    model.updateSetting("userId = 2, reduceMotion", true);
    refuse("UPDATE ON DpiSettings");
    model.selectDpi(4);
    // Place 2 is the 2400 that is still stored, so the model doesn't run ahead of a refused write.
    EXPECT_EQ(model.sliderValue, 2);
    EXPECT_EQ(sent(), QStringList());
    EXPECT_EQ(complaints, 1);

    without("DeviceSettings", [&] {
        open().updateSetting("rightClick", true);
        // rightClick lives in a table that can still be read, so other messages may go out. The
        // filter looks only for the one whose row is out of reach.
        EXPECT_EQ(sent().filter("DeviceSettingsData"), QStringList());
    });
}

TEST_F(DeviceSettingsTest, TakesTheNearestDpi) {
    DeviceSettingsViewModel &model = open();
    // Places are rounded, then kept within the scale: 2.5 becomes 3 and gives 3200, 0.49 becomes 0
    // and gives 800, 1e30 ends at the last place and NaN at the first. The first pair has to name
    // its type, since the bare braces take theirs from it.
    for (const auto &[place, dpi] : {std::pair(2.5, 3200), {0.49, 800}, {1e30, 4000}, {qQNaN(), 800}}) {
        sent();
        model.selectDpi(place);
        EXPECT_EQ(storedDpi(), dpi);
        EXPECT_TRUE(sentLines().join().contains(QByteArray::number(dpi).prepend(R"("deviceId":"D1","dpiValue":)")));
    }
}

TEST_F(DeviceSettingsTest, StoresTheDpiWhenTheSliderIsLetGoOrStepped) {
    TestWindow window(*this);
    open();
    window.mouse(QEvent::MouseButtonPress, window.centreOf("DPI"));
    window.mouse(QEvent::MouseMove, window.centreOf("FAST") + QPointF(20, 0));
    // The pointer is already at the new place, but the row changes only when the button is let go.
    EXPECT_EQ(storedDpi(), 2400);
    window.mouse(QEvent::MouseButtonRelease, window.centreOf("FAST") + QPointF(20, 0));
    EXPECT_EQ(storedDpi(), 3200);
    EXPECT_EQ(window.find("DPI")->property("value"), 3);

    // The arrow key goes to the item with the focus. One step leads from place 3 to the next,
    // 4000.
    window.find("DPI")->forceActiveFocus();
    window.press(Qt::Key_Right);
    EXPECT_EQ(storedDpi(), 4000);
}

TEST_F(DeviceSettingsTest, ForgetsOnlyAConnectedComputer) {
    // The fields are number, connected, forgotten, address and name. The second computer has no
    // name and so appears as PC 3.
    tables.multiSwitch.saveAll({{1, false, false, "A", "Home/Office"}, {3, true, false, "B", std::nullopt}});
    TestWindow window(*this);
    const MultiSwitchScreen &screen = openMenu<MultiSwitchScreen>("Connectivity");
    window.click("Devices");
    const QQuickItem *card = window.find("Devices")->parentItem()->parentItem()->parentItem();
    // The card grows while it opens, and clicks aimed at its rows would miss before it has its
    // height.
    ASSERT_TRUE(waitUntil([&] { return window.find("Devices") && card->height() > 250; })) << "it has opened";
    window.click("Forget Home/Office");
    EXPECT_EQ(sentLines(), QByteArrayList());

    // With the receiver off the choice is only stored. It reaches the device after the link is
    // back and the device has reported its data.
    hub.setReceiverActive(ReceiverType::usb, false);
    window.click("Forget PC 3");
    EXPECT_TRUE(tables.multiSwitch.fetchAll()[1].isForgot);
    hub.setReceiverActive(ReceiverType::usb, true);
    reportDeviceData(true, true);
    EXPECT_TRUE(sentLines().contains(
        R"({"dataType":"MultiSwitchData","method":"create","multiSwitchData":[{"availablePcs":[)"
        R"({"bleNo":1,"isConnected":false,"isForgot":false,"macAddress":"A","name":"Home/Office"},)"
        R"({"bleNo":3,"isConnected":true,"isForgot":true,"macAddress":"B","name":"PC 3"}]}]})"));

    window.click("PC 3");
    EXPECT_FALSE(screen.isExpandedDevice) << "a click on a row's plain part folds the card";
}
