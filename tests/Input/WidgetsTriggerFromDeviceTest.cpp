/*
 * Taps widgets as a device would and checks which keys are pressed and what is asked of the
 * desktop. Known widget names have an action of their own, and other names fall back to the key
 * codes in macKey. Further tests cover applications opened by name, the second choice when a
 * request fails, and the mute widgets, which go by the real state of the sound devices.
 */
#include "Input/WidgetsTriggerFromDevice.h"
#include "ActionTest.h"

class WidgetsTriggerFromDeviceTest : public ActionTest {
protected:
    void tap(const QByteArray &name, const QByteArray &macKey = "", const QByteArray &method = "trigger") {
        receive(R"({"method":")" + method + R"(","dataType":"ShortcutsKeyData","keyDetails":{"id":1,"name":")" + name +
                R"(","windows":"","macKey":")" + macKey + "\"}}");
    }

    AudioControlManager audio{hub, constants, microphone, output};
    WidgetsTriggerFromDevice widgets{hub, clock, input, desktop, audio, launcher, system, main};
};

TEST_F(WidgetsTriggerFromDeviceTest, DoesWhatAWidgetStandsFor) {
    install("Photos");
    const struct {
        const char *name;
        QString pressed;
        QStringList expected;
    } cases[] = {
        {"DesktopLock1x1Widget", "", {"lock"}},
        {"Snapshot1x1Widget", "+55:cmd +56:shift+cmd +20:shift+cmd -20:shift+cmd -56:shift+cmd -55:cmd", {}},
        {"GDrive1x1Widget", "", {"open https://drive.google.com"}},
        {"Settings1x1Widget", "", {"settings"}},
        {"EscKey1x1Widget", "+53: -53:", {}},
        {"PlayPauseKey1x1Widget", "", {"media 2"}},
        {"Gallery1x1Widget", "", {"launch Photos"}},
    };
    for (const auto &[name, pressed, expected] : cases) {
        tap(name);
        EXPECT_EQ(input.take(), pressed) << name;
        EXPECT_EQ(asked(), expected) << name;
    }
    install("Google Drive");
    tap("GDrive1x1Widget");
    EXPECT_EQ(asked(), QStringList("launch Google Drive"));
}

TEST_F(WidgetsTriggerFromDeviceTest, OpensTheApplicationThatTheDeviceNames) {
    install("Photos");
    // Both methods are sent, yet a single launch is expected; the next test shows that "open" is
    // enough for one. The name is found although its case differs from the installed one.
    for (const char *method : {"trigger", "open"})
        receive(QByteArray(R"({"method":"METHOD","dataType":"ApplicationCurrentData","applicationCurrentData":[)"
                           R"({"userId":7,"applicationId":0,"applicationName":"photos","openShortcut":false,)"
                           R"("openKeyboard":false}]})")
                    .replace("METHOD", method));
    EXPECT_EQ(asked(), QStringList("launch Photos"));
}

TEST_F(WidgetsTriggerFromDeviceTest, TakesNoRunningApplicationForAnotherWhoseNameIsAlike) {
    install("Терминал Xfce");
    // The running program's name shares words with the wanted one. If that passed for a match, the
    // wanted application would not be launched.
    running.set({{.name = "Настройки терминала Xfce", .identifier = "settings"}}, 0);
    receive(R"({"method":"open","dataType":"ApplicationCurrentData","applicationCurrentData":[{"userId":7,)"
            R"("applicationId":0,"applicationName":"Терминал Xfce","openShortcut":false,"openKeyboard":false}]})");
    EXPECT_EQ(asked(), QStringList("launch Терминал Xfce"));
}

TEST_F(WidgetsTriggerFromDeviceTest, PressesOtherShortcuts) {
    tap("Copy", "55+8");
    EXPECT_EQ(input.take(), "+55:cmd +8:cmd -8:cmd -55:cmd");
    // The shortcut is the same as before, but "update" is not a tap, so no key is pressed.
    tap("Copy", "55+8", "update");
    // This macKey is not made of key codes, so it leads neither to a key press nor to a request.
    tap("Evil", "rm -rf; $(reboot)");
    EXPECT_EQ(input.take(), "");
    EXPECT_EQ(asked(), QStringList());
}

TEST_F(WidgetsTriggerFromDeviceTest, TellsTheTruthAboutWhatFailed) {
    // From here on the desktop fake refuses requests, which forces the second choice: a media key
    // instead of the player, and the website instead of the application.
    desktop.error = "no";
    tap("PlayPauseKey1x1Widget");
    EXPECT_EQ(input.take(), "+play -play") << "without a player";
    install("Google Drive");
    // Called only to empty the record, which may still hold requests of the tap before.
    asked();
    tap("GDrive1x1Widget");
    EXPECT_EQ(asked(), QStringList({"launch Google Drive", "open https://drive.google.com"}));
}

TEST_F(WidgetsTriggerFromDeviceTest, MutesWhatIsOpenAndSaysWhatStillHolds) {
    constants.setCurrentUser(UserModel{.id = 7});
    hub.setReceiverActive(ReceiverType::usb, true);
    tap("Microphone1x1Widget");
    EXPECT_TRUE(microphone.muted);
    // The second tap must mute again. A program that went by its own memory of the first tap would
    // unmute here.
    microphone.muted = false; // by somebody else
    tap("Microphone1x1Widget");
    EXPECT_TRUE(microphone.muted);

    tap("Audio1x1Widget");
    EXPECT_TRUE(output.muted);
    EXPECT_TRUE(sent.isEmpty()) << "who watches the volume tells of it";

    // The output is muted and now refuses to change, so the tap can't unmute it. The device has to
    // hear that the mute still holds, or it would show the wrong state.
    output.refusal = std::make_error_code(std::errc::io_error);
    tap("Audio1x1Widget");
    // Stops the test on a wrong count, since the next lines read both messages by index.
    ASSERT_EQ(sent.size(), 2);
    EXPECT_TRUE(sent[0].contains(R"("isEnabled":true)"));
    EXPECT_TRUE(sent[1].contains(R"([{"userId":7,"lapVolume":50,"lapMuted":true}])"));
}
