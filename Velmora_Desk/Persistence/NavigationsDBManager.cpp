#include "Persistence/NavigationsDBManager.h"

namespace {

constexpr SettingsLines gestureLines{
    .created = "✅ Table created successfully",
    .notCreated = "❌ Failed to create table: {error}",
    .dropped = "✅ Table dropped successfully",
    .notDropped = "❌ Failed to drop table: {error}",
    .notLookedUp = "❌ Error preparing {table} exists query: {error}",
    .initialized = "✅ {subject} settings initialized for UserID: {userId}",
    .notInitialized = "❌ Error initializing {subject} settings: {error}",
    .initializeNotPrepared = "❌ Error initializing {subject} settings: {error}",
    .updated = "✅ Updated {subject} {column} to {value} for UserID: {userId}",
    .notUpdated = "❌ Error updating {subject} {column}: {error}",
    .updateNotPrepared = "❌ Error updating {subject} {column}: {error}",
    .notFound = "❌ No {subject} settings found for UserID: {userId}",
    .notRead = "❌ Error preparing {subject} select: {error}",
    .emptied = "✅ All records deleted from {table}",
    .notEmptied = "❌ Failed to delete all from {table}: {error}",
};

constexpr SettingsLines trackpadLines = [] {
    SettingsLines lines = gestureLines;
    lines.stored = lines.notStored = nullptr;
    return lines;
}();

const SettingsLayout<TrackpadData> trackpadLayout{
    .table = "TrackpadSettings",
    .columns = {{"easyTrackPadAccess", 0, 1, FIELD(easyTrackpadAccess)},
                {"twoFingerRight", 0, 1, FIELD(twoFingerGesture.twoFingerRightSwipe)},
                {"twoFingerLeft", 0, 1, FIELD(twoFingerGesture.twoFingerLeftSwipe)},
                {"twoFingerLastApplication", 0, 1, FIELD(twoFingerGesture.twoFingerDoubleTap)},
                {"twoFingerCloseApplication", 0, 1, FIELD(twoFingerGesture.twoFingerTripleTap)},
                {"threeFingerDoubleTap", 0, 1, FIELD(threeFingerGesture.threeFingerDoubleTap)},
                {"threeFingerTrippleTap", 0, 1, FIELD(threeFingerGesture.threeFingerTripleTap)}},
    .lines = trackpadLines};

const SettingsLayout<NavigationBarData> navigationBarLayout{
    .table = "NavigationBarSettings",
    .columns = {{"useHomebarAccess", 0, 1, FIELD(useHomeBar)},
                {"homeLastUsedAppTap", 0, 1, FIELD(swipes.swipeLeft)},
                {"homeSwitchToNextAppTap", 0, 1, FIELD(swipes.swipeRight)},
                {"minimizeActiveApplicaiton", 0, 1, FIELD(swipes.swipeLeftDown)},
                {"closeActiveApplication", 0, 1, FIELD(swipes.swipeRightDown)},
                {"homeToLaunchTrackPadTap", 0, 1, FIELD(swipes.doubleTap)}},
    .lines = gestureLines};

const SettingsLayout<CornerSwipeData> cornerSwipeLayout{
    .table = "CornerSwipeSettings",
    .columns = {{"cornerSwipeGesturesAccess", 0, 1, FIELD(cornerSwipeGesture)},
                {"openMediaControl", 0, 1, FIELD(topLeftCornerSwipe.openMediaControl)},
                {"copyPaste", 0, 0, FIELD(topLeftCornerSwipe.copyOrPaste)},
                {"applicationDrawer", 0, 1, FIELD(topRightCornerSwipe.applicationDrawer)},
                {"takeSnapshot", 0, 1, FIELD(bottomLeftCornerSwipe.takeSnapShot)},
                {"snipShot", 0, 0, FIELD(bottomLeftCornerSwipe.snipShot)},
                {"switchDevices", 0, 1, FIELD(bottomRightCornerSwipe.switchDevice)}},
    .lines = gestureLines};

const SettingsLayout<HyperKeyData> hyperKeyLayout{
    .table = "HyperKeySettings",
    .columns = {{"smartContext", 0, 0, FIELD(smartContext)},
                {"undoRedo", 0, 0, FIELD(navigationAndEditing.undoOrRedo)},
                {"copyPaste", 0, 0, FIELD(navigationAndEditing.copyOrPaste)},
                {"switchApp", 0, 0, FIELD(navigationAndEditing.switchApp)},
                {"zoomInOut", 0, 0, FIELD(navigationAndEditing.zoomInOrOut)},
                {"saveAs", 0, 0, FIELD(navigationAndEditing.saveOrSaveAs)},
                {"screenshotPaste", 0, 0, FIELD(navigationAndEditing.screenShotOrPaste)},
                {"snipToolPaste", 0, 0, FIELD(navigationAndEditing.snipToolOrPaste)},
                {"previousNextTrack", 0, 0, FIELD(mediaControl.previousOrNextTrack)},
                {"volumeDownUp", 0, 0, FIELD(mediaControl.volumeDownOrUp)},
                {"mutePlayPause", 0, 0, FIELD(mediaControl.muteOrPlayPause)},
                {"snapLeftRight", 0, 0, FIELD(windowsAndScreenManagement.leftOrRightSnap)},
                {"minimizeMaximizeAll", 0, 0, FIELD(windowsAndScreenManagement.minOrMaxAll)},
                {"taskViewCloseApp", 0, 0, FIELD(windowsAndScreenManagement.taskViewOrCloseApp)},
                {"toggleFullScreenCenter", 0, 0, FIELD(windowsAndScreenManagement.toggleFullScreenOrCenter)},
                {"forwardorbackward", 0, 0, FIELD(navigationAndEditing.forwardorbackward)}},
    .lines = gestureLines};

const SettingsLayout<GyroscopeData> gyroscopeLayout{
    .table = "GyroscopeSettings",
    .columns = {{"useGyroscope", 0, 1, FIELD(useGyroScope)},
                {"fileNavigation", 0, 1, FIELD(gyroScopeSettings.fileNavigation)},
                {"gameMode", 0, 0, FIELD(gyroScopeSettings.gameMode)},
                {"sensitivityValue", 50, 50, FIELD(gyroScopeSettings.sensitivityValue)}},
    .lines = gestureLines};

} // namespace

NavigationsDBManager::NavigationsDBManager(DBCentralManager &db)
    : trackpad(db, trackpadLayout), navigationBar(db, navigationBarLayout), cornerSwipe(db, cornerSwipeLayout),
      hyperKey(db, hyperKeyLayout), gyroscope(db, gyroscopeLayout) {
    db.addColumnIfMissing("HyperKeySettings", "forwardorbackward", "INTEGER DEFAULT 0");
}

void NavigationsDBManager::createTables() {
    trackpad.createTable();
    navigationBar.createTable();
    cornerSwipe.createTable();
    hyperKey.createTable();
    gyroscope.createTable();
}

bool NavigationsDBManager::dropTables() {
    return trackpad.dropTable() && navigationBar.dropTable() && cornerSwipe.dropTable() && hyperKey.dropTable() &&
           gyroscope.dropTable();
}
