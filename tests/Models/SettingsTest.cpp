#include "Models/DeviceSettings.h"
#include "Models/Gestures.h"
#include "Models/Levels.h"
#include "Models/Pointer.h"
#include "support/ExpectToSpeak.h"

TEST(Settings, SpeakTheLinesOfTheDevice) {
    expectToSpeak<TrackpadDataModel>(
        R"({"method":"create","dataType":"TrackpadData","trackpadData":[{"userId":1,"easyTrackpadAccess":true,)"
        R"("twoFingerGesture":{"twoFingerRightSwipe":true,"twoFingerLeftSwipe":true,"twoFingerDoubleTap":false,)"
        R"("twoFingerTripleTap":true},"threeFingerGesture":{"threeFingerDoubleTap":true,"threeFingerTripleTap":false}}]})");
    expectToSpeak<CornerSwipeDataModel>(
        R"({"method":"create","dataType":"CornerSwipeData","cornerSwipeData":[{"userId":1,"cornerSwipeGesture":true,)"
        R"("topLeftCornerSwipe":{"openMediaControl":true,"copyOrPaste":false},"topRightCornerSwipe":{"applicationDrawer":true},)"
        R"("bottomLeftCornerSwipe":{"takeSnapShot":true,"snipShot":false},"bottomRightCornerSwipe":{"switchDevice":false}}]})");
    expectToSpeak<HyperKeyDataModel>(
        R"({"method":"create","dataType":"HyperKeyData","hyperKeyData":[{"userId":1,"smartContext":true,)"
        R"("navigationAndEditing":{"forwardorbackward":false,"undoOrRedo":true,"copyOrPaste":true,"zoomInOrOut":false,)"
        R"("saveOrSaveAs":false,"switchApp":true,"screenShotOrPaste":false,"snipToolOrPaste":false},)"
        R"("mediaControl":{"previousOrNextTrack":true,"volumeDownOrUp":true,"muteOrPlayPause":false},)"
        R"("windowsAndScreenManagement":{"leftOrRightSnap":false,"minOrMaxAll":false,"taskViewOrCloseApp":true,)"
        R"("toggleFullScreenOrCenter":false}}]})");
    expectToSpeak<NavigationBarDataModel>(
        R"({"method":"create","dataType":"NavigationBarData","navigationBarData":[{"userId":1,"useHomeBar":true,)"
        R"("swipes":{"swipeLeft":true,"swipeRight":true,"swipeLeftDown":false,"swipeRightDown":true,"doubleTap":true}}]})");
    expectToSpeak<GyroscopeDataModel>(
        R"({"method":"create","dataType":"GyroscopeData","gyroscopeData":[{"userId":1,"useGyroScope":true,)"
        R"("gyroScopeSettings":{"fileNavigation":true,"gameMode":false,"sensitivityValue":50}}]})");
    expectToSpeak<DeviceSettingsDataModel>(
        R"({"method":"create","dataType":"DeviceSettingsData","deviceSettingsData":[{"userId":1,"displayAutoOff":true,)"
        R"("displayOffSettings":{"thirtySec":false,"oneMin":true,"twoMin":false,"fiveMin":false},"reduceMotion":false,)"
        R"("hapticSettings":{"hapticEnable":true,"hapticDetails":{"keyboardTypeing":true,"dailScrolls":true,)"
        R"("mouseClicks":true,"gyroscopeTrigger":true}},"colorSettings":{"colorFilter":false,"colorFilterTypes":)"
        R"({"grayScale":false,"deuteranopia":false,"tritanopia":false,"protanopia":false}}}]})");
    expectToSpeak<TouchBlockerModel>(
        R"({"method":"create","dataType":"UnintentionalTouchBlockerData","unintentionalTouchBlockerData":[)"
        R"({"userId":1,"isEnabled":true}]})");
    expectToSpeak<DpiDataModel>(R"({"method":"create","dataType":"DPIData","dpiData":[)"
                                R"({"userId":1,"isDpiSettingsEnable":false,"deviceId":"D1","dpiValue":2400}]})");
    expectToSpeak<MouseClickModel>(R"({"method":"create","dataType":"MouseClickData","mouseClickData":[)"
                                   R"({"userId":1,"primaryMouseClick":{"leftClick":true,"rightClick":false}}]})");
    expectToSpeak<KeyboardDataModel>(R"({"method":"create","dataType":"KeyboardData","keyboardData":[)"
                                     R"({"userId":1,"desktopKeyboardOverlay":true}]})");
    expectToSpeak<MicDataModel>(R"({"method":"create","dataType":"MicData","micData":[)"
                                R"({"userId":1,"speechToText":true,"instantMic":true,"holdToActivateMic":false}]})");
    expectToSpeak<BrightnessDataModel>(
        R"({"method":"create","dataType":"BrightnessData","brightnessData":[{"userId":1,"deviceBrightness":50,)"
        R"("deviceAutoBrightness":false,"lapBrightness":70,"lapAutoBrightness":false}]})");
    expectToSpeak<VolumeDataModel>(R"({"method":"create","dataType":"VolumeData","volumeData":[)"
                                   R"({"userId":1,"lapVolume":40,"lapMuted":false}]})");
    expectToSpeak<MouseData>(R"({"method":"move","dataType":"MouseData","action":"MOVE:1,2"})");
}

TEST(Settings, OfAnOlderDeviceLackTheForwardKey) {
    const auto keys = fromLine<NavigationAndEditing>(
        R"({"undoOrRedo":true,"copyOrPaste":true,"zoomInOrOut":false,"saveOrSaveAs":false,"switchApp":true,)"
        R"("screenShotOrPaste":false,"snipToolOrPaste":false})");
    ASSERT_TRUE(keys);
    EXPECT_FALSE(keys->forwardorbackward);
}
