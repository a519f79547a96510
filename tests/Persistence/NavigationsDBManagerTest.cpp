#include "Persistence/NavigationsDBManager.h"
#include "SettingsTest.h"

class NavigationsDBManagerTest : public SettingsTest {
protected:
    NavigationsDBManager navigations{db};
};

TEST_F(NavigationsDBManagerTest, GivesANewUserTheInitialValues) {
    EXPECT_EQ(navigations.trackpad.recordExists(1), false);
    EXPECT_TRUE(navigations.trackpad.initializeSettings(1));
    EXPECT_EQ(navigations.trackpad.recordExists(1), true);
    EXPECT_EQ(on(navigations.trackpad.fetchSettings(1)).size(), 7);

    navigations.navigationBar.initializeSettings(1);
    EXPECT_EQ(on(navigations.navigationBar.fetchSettings(1)).size(), 6);

    navigations.cornerSwipe.initializeSettings(1);
    EXPECT_EQ(on(navigations.cornerSwipe.fetchSettings(1)),
              QStringList({"applicationDrawer", "cornerSwipeGesturesAccess", "openMediaControl", "switchDevices",
                           "takeSnapshot"}));

    navigations.hyperKey.initializeSettings(1);
    EXPECT_EQ(on(navigations.hyperKey.fetchSettings(1)), QStringList());
    EXPECT_EQ(navigations.hyperKey.fetchSettings(1)->size(), 16);

    navigations.gyroscope.initializeSettings(1);
    EXPECT_EQ(*navigations.gyroscope.fetchSettings(1),
              Settings({{"useGyroscope", 1}, {"fileNavigation", 1}, {"gameMode", 0}, {"sensitivityValue", 50}}));
}

TEST_F(NavigationsDBManagerTest, StoresWhatTheDeviceSendsUnderItsOwnNames) {
    EXPECT_TRUE(
        navigations.trackpad.replaceAll({{.userId = 1,
                                          .twoFingerGesture = {.twoFingerLeftSwipe = true, .twoFingerTripleTap = true},
                                          .threeFingerGesture = {.threeFingerTripleTap = true}}}));
    EXPECT_EQ(on(navigations.trackpad.fetchSettings(1)),
              QStringList({"threeFingerTrippleTap", "twoFingerCloseApplication", "twoFingerLeft"}));

    EXPECT_TRUE(navigations.navigationBar.replaceAll(
        {{.userId = 1, .useHomeBar = true, .swipes = {.swipeRight = true, .swipeLeftDown = true}}}));
    EXPECT_EQ(on(navigations.navigationBar.fetchSettings(1)),
              QStringList({"homeSwitchToNextAppTap", "minimizeActiveApplicaiton", "useHomebarAccess"}));

    EXPECT_TRUE(navigations.cornerSwipe.replaceAll(
        {{.userId = 1, .topLeftCornerSwipe = {.copyOrPaste = true}, .bottomLeftCornerSwipe = {.snipShot = true}}}));
    EXPECT_EQ(on(navigations.cornerSwipe.fetchSettings(1)), QStringList({"copyPaste", "snipShot"}));

    EXPECT_TRUE(navigations.hyperKey.replaceAll(
        {{.userId = 1,
          .navigationAndEditing = {.forwardorbackward = true, .saveOrSaveAs = true, .snipToolOrPaste = true},
          .mediaControl = {.volumeDownOrUp = true},
          .windowsAndScreenManagement = {.minOrMaxAll = true}}}));
    EXPECT_EQ(on(navigations.hyperKey.fetchSettings(1)),
              QStringList({"forwardorbackward", "minimizeMaximizeAll", "saveAs", "snipToolPaste", "volumeDownUp"}));

    EXPECT_TRUE(navigations.gyroscope.replaceAll(
        {{.userId = 1, .gyroScopeSettings = {.gameMode = true, .sensitivityValue = 5'000'000'000}}}));
    EXPECT_EQ(
        *navigations.gyroscope.fetchSettings(1),
        Settings({{"useGyroscope", 0}, {"fileNavigation", 0}, {"gameMode", 1}, {"sensitivityValue", 5'000'000'000}}));
}

TEST_F(NavigationsDBManagerTest, ChangesOneColumnOfARowThatIsThere) {
    navigations.hyperKey.initializeSettings(1);
    log.take();
    EXPECT_TRUE(navigations.hyperKey.updateSetting(1, "copyPaste", true));
    EXPECT_TRUE(navigations.gyroscope.updateSetting(1, "sensitivityValue", 70));
    EXPECT_FALSE(navigations.hyperKey.updateSetting(1, "saveAs = 1, undoRedo", true));
    EXPECT_EQ(on(navigations.hyperKey.fetchSettings(1)), QStringList({"copyPaste"}));
    EXPECT_FALSE(navigations.gyroscope.fetchSettings(1));
    EXPECT_EQ(log.take(),
              QList<QByteArray>({"✅ Updated HyperKey copyPaste to true for UserID: 1",
                                 "✅ Updated Gyroscope sensitivityValue to 70 for UserID: 1",
                                 "❌ Error updating HyperKey saveAs = 1, undoRedo: no such column: saveAs = 1, undoRedo",
                                 "❌ No Gyroscope settings found for UserID: 1"}));
}

TEST_F(NavigationsDBManagerTest, ReplacesAllRowsOrNone) {
    const GyroscopeData first{.userId = 1, .useGyroScope = true};
    EXPECT_TRUE(navigations.gyroscope.replaceAll({first}));
    ASSERT_TRUE(db.run("CREATE TRIGGER refuse BEFORE INSERT ON GyroscopeSettings WHEN NEW.userId = 3 "
                       "BEGIN SELECT RAISE(ABORT, 'refused'); END;"));
    log.take();
    EXPECT_FALSE(navigations.gyroscope.replaceAll({{.userId = 2}, {.userId = 3}}));
    EXPECT_THAT(log.take(),
                testing::IsSupersetOf<QByteArray>({"❌ Error initializing Gyroscope settings: refused",
                                                   "❌ insertOrUpdateAll(GyroscopeSettings) failed — rolled back"}));
    EXPECT_EQ(on(navigations.gyroscope.fetchSettings(1)), QStringList({"useGyroscope"}));
    EXPECT_EQ(navigations.gyroscope.recordExists(2), false);

    EXPECT_TRUE(navigations.gyroscope.replaceAll({}));
    EXPECT_EQ(navigations.gyroscope.recordExists(1), false);
}

TEST_F(SettingsTest, TakesOverTheHyperKeysOfAnEarlierVersion) {
    ASSERT_TRUE(db.run("CREATE TABLE HyperKeySettings (userId INTEGER PRIMARY KEY, smartContext INTEGER DEFAULT 0, "
                       "undoRedo INTEGER DEFAULT 0, copyPaste INTEGER DEFAULT 0, switchApp INTEGER DEFAULT 0, "
                       "zoomInOut INTEGER DEFAULT 0, saveAs INTEGER DEFAULT 0, screenshotPaste INTEGER DEFAULT 0, "
                       "snipToolPaste INTEGER DEFAULT 0, previousNextTrack INTEGER DEFAULT 0, "
                       "volumeDownUp INTEGER DEFAULT 0, mutePlayPause INTEGER DEFAULT 0, "
                       "snapLeftRight INTEGER DEFAULT 0, minimizeMaximizeAll INTEGER DEFAULT 0, "
                       "taskViewCloseApp INTEGER DEFAULT 0, toggleFullScreenCenter INTEGER DEFAULT 0);"));
    ASSERT_TRUE(db.run("INSERT INTO HyperKeySettings (userId, smartContext, saveAs) VALUES (1, 1, 1);"));
    NavigationsDBManager navigations(db);
    EXPECT_EQ(on(navigations.hyperKey.fetchSettings(1)), QStringList({"saveAs", "smartContext"}));
    EXPECT_TRUE(navigations.hyperKey.updateSetting(1, "forwardorbackward", true));
}
