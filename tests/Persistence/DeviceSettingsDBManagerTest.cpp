#include "Persistence/DeviceSettingsDBManager.h"
#include "SettingsTest.h"

class DeviceSettingsDBManagerTest : public SettingsTest {
protected:
    DeviceSettingsDBManager device{db};
    DpiDBManager dpi{db};
    MouseClickDBManager mouseClick{db};
    TouchBlockerDBManager touchBlocker{db};
};

TEST_F(DeviceSettingsDBManagerTest, GivesANewUserTheInitialValues) {
    EXPECT_TRUE(device.initializeSettings(1, "Alice"));
    EXPECT_EQ(on(device.fetchSettings(1)), QStringList({"dialScrolling", "displayAutoOff", "gyroscopeTrigger",
                                                        "hapticEnable", "keyboardTyping", "mouseClicks", "oneMinute"}));
    EXPECT_EQ(device.fetchSettings(1)->size(), 16);
    EXPECT_TRUE(dpi.initializeSettings(1, "Alice"));
    EXPECT_EQ(*dpi.fetchSettings(1), Settings({{"dpiSettings", 0}, {"dpiValue", 2400}}));
    EXPECT_TRUE(mouseClick.initializeSettings(1, "Alice"));
    EXPECT_EQ(on(mouseClick.fetchSettings(1)), QStringList({"leftClick"}));
    EXPECT_TRUE(touchBlocker.initializeSettings(1, "Alice"));
    EXPECT_EQ(on(touchBlocker.fetchSettings(1)), QStringList({"isEnabled"}));
}

TEST_F(DeviceSettingsDBManagerTest, StoresWhatTheDeviceSendsUnderItsOwnNames) {
    EXPECT_TRUE(device.replaceAll({{.userId = 1,
                                    .displayOffSettings = {.fiveMin = true},
                                    .reduceMotion = true,
                                    .hapticSettings = {.hapticDetails = {.keyboardTypeing = true, .mouseClicks = true}},
                                    .colorSettings = {.colorFilterTypes = {.tritanopia = true}}}}));
    EXPECT_EQ(on(device.fetchSettings(1)),
              QStringList({"fiveMinutes", "keyboardTyping", "mouseClicks", "reduceMotion", "tritanopia"}));
}

TEST_F(DeviceSettingsDBManagerTest, KeepsExactlyOneButtonPrimary) {
    const struct {
        PrimaryMouseClick sent;
        const char *stored;
    } cases[] = {
        {{true, false}, "leftClick"}, {{false, true}, "rightClick"}, {{true, true}, "rightClick"}, {{}, "leftClick"}};
    for (const auto &[sent, stored] : cases) {
        EXPECT_TRUE(mouseClick.replaceAll({{.userId = 1, .primaryMouseClick = sent}}));
        EXPECT_EQ(on(mouseClick.fetchSettings(1)), QStringList({stored}));
    }
    EXPECT_TRUE(mouseClick.setPrimaryClick(1, "leftClick", false));
    EXPECT_EQ(on(mouseClick.fetchSettings(1)), QStringList({"rightClick"}));
    log.take();
    EXPECT_FALSE(mouseClick.setPrimaryClick(1, "username", true));
    EXPECT_EQ(log.take(), QList<QByteArray>({"❌ Invalid toggle name: username"}));

    ASSERT_TRUE(db.run("UPDATE MouseClick SET leftClick = 0, rightClick = 2;"));
    EXPECT_EQ(on(mouseClick.fetchSettings(1)), QStringList({"leftClick"}));
    EXPECT_EQ(db.value<qint64>("SELECT leftClick * 10 + rightClick FROM MouseClick;"), 10);
}
