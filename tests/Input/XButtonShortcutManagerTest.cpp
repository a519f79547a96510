/*
 * Checks what the two extra mouse buttons, 3 and 4, do for the settings a user has chosen.
 * choose() writes settings to a real test database and has the manager look at them again; the
 * manager then takes the buttons or gives them back. While they are taken, the tests call the
 * handler as the system would and read the keys, desktop requests or volume that follow.
 */
#include "Input/XButtonShortcutManager.h"
#include "InputTest.h"
#include "support/TestDatabase.h"
#include "support/TestDesktopActions.h"
#include "support/TestPermissions.h"
#include "support/TestSound.h"

// Stands in for the system's button hook: it keeps the handler it is given, so a test can both
// press buttons and see whether they are taken at all.
struct TestExtraButtons : ExtraButtons {
    Handler handler; // none while programs get the buttons

    bool take(Handler taker) override {
        handler = taker;
        return true;
    }
    void giveBack() override { handler = nullptr; }
};

class XButtonShortcutManagerTest : public InputTest {
protected:
    void choose(qint64 userId, const QStringList &settings) {
        // Starts over from the initial settings, so that choices don't pile up: "copyPaste" chosen
        // after "smartContext" stands alone.
        navigations.hyperKey.initializeSettings(userId);
        for (const QString &setting : settings)
            navigations.hyperKey.updateSetting(userId, setting, 1);
        manager.ensureRunning();
        settle();
    }
    // Sends one full click and returns the keys it caused. The buttons must be taken, as there is
    // no handler to call otherwise.
    QString press(int button) {
        for (const bool down : {true, false}) {
            buttons.handler(button, down);
            settle();
        }
        return input.take();
    }

    TestDatabase file;
    DBCentralManager db{file.path};
    NavigationsDBManager navigations{db};
    AppConstants constants;
    TestPermissions permissions;
    TestExtraButtons buttons;
    TestDesktopActions desktop;
    TestSoundOutput output;
    XButtonShortcutManager manager{constants, navigations, permissions, buttons, input,
                                   desktop,   output,      clock,       main,    main};
};

TEST_F(XButtonShortcutManagerTest, DoesWhatIsChosen) {
    const struct {
        QString setting;
        QString first, second; // keys pressed
        QStringList asked;     // of the desktop
    } cases[] = {
        {"forwardorbackward", "+123:cmd -123:cmd", "+124:cmd -124:cmd", {}},
        {"undoRedo", "+6:cmd -6:cmd", "+6:shift+cmd -6:shift+cmd", {}},
        {"copyPaste", "+9:cmd -9:cmd", "+8:cmd -8:cmd", {}},
        {"zoomInOut", "lines -1,0:cmd", "lines 1,0:cmd", {}},
        {"snapLeftRight", "", "", {"snap left", "snap right"}},
        {"minimizeMaximizeAll", "+46:alt+cmd -46:alt+cmd", "+3:ctrl+fn -3:ctrl+fn", {}},
        {"taskViewCloseApp", "", "+12:cmd -12:cmd", {}},
    };
    for (const auto &[setting, first, second, asked] : cases) {
        // "smartContext" is the main switch; without it the second setting has no effect.
        choose(1, {"smartContext", setting});
        EXPECT_EQ(press(3), first) << setting.toStdString();
        EXPECT_EQ(press(4), second) << setting.toStdString();
        EXPECT_EQ(desktop.take(), asked);
    }
}

TEST_F(XButtonShortcutManagerTest, ChangesTheVolume) {
    output.level = 0.98f;
    choose(1, {"smartContext", "volumeDownUp"});
    press(4);
    EXPECT_EQ(output.level, 1.f);
    press(3);
    // One step is 0.05, counted from the 1.0 at which the press before stopped, not from 1.03.
    EXPECT_FLOAT_EQ(*output.level, 0.95f);
    output.level = std::nullopt;
    output.asked.clear();
    press(4);
    EXPECT_EQ(output.asked, QStringList()) << "a volume that can't be read";

    choose(1, {"smartContext", "mutePlayPause"});
    // The level is still unreadable here, but muting doesn't need it.
    press(4);
    EXPECT_TRUE(output.muted);
    press(3);
    EXPECT_FALSE(output.muted);
}

TEST_F(XButtonShortcutManagerTest, SwitchesApplications) {
    choose(1, {"smartContext", "switchApp"});
    EXPECT_EQ(press(4), "+48: -48:");
    buttons.handler(3, true);
    // A repeated press without a release must not press key 55 twice.
    buttons.handler(3, true);
    buttons.handler(4, true);
    clock.advance(1s);
    // Button 3 keeps key 55 down while the held button 4 repeats key 48, five times within this
    // second.
    EXPECT_EQ(input.take(), "+55" + QString(" +48:cmd -48:cmd").repeated(5));
    buttons.handler(4, false);
    buttons.handler(4, true);
    buttons.handler(4, false);
    clock.advance(1s);
    buttons.handler(3, false);
    settle();
    // The short click gives one more step and no repeats, though a second passes. Letting go of
    // button 3 then releases key 55, which ends the switching.
    EXPECT_EQ(input.take(), "+48:cmd -48:cmd -55");
    clock.advance(1s);
    EXPECT_EQ(input.take(), "");
}

TEST_F(XButtonShortcutManagerTest, TakesTheButtonsOnlyWhileTheyDoSomething) {
    choose(1, {"smartContext"});
    EXPECT_FALSE(buttons.handler);
    choose(1, {"copyPaste"});
    EXPECT_FALSE(buttons.handler);
    permissions.granted = false;
    choose(1, {"smartContext", "switchApp"});
    EXPECT_FALSE(buttons.handler);
    permissions.granted = true;
    // No setting has changed, but the permission is there now, and a new call is enough to take
    // the buttons.
    manager.ensureRunning();
    settle();
    ASSERT_TRUE(buttons.handler);

    // Button 3 stays down over the change of user, so key 55 has to be released by the manager;
    // otherwise it would remain stuck.
    buttons.handler(3, true);
    choose(2, {});
    constants.setCurrentUser(UserModel{.id = 2});
    settle();
    EXPECT_FALSE(buttons.handler) << "the new user has chosen nothing";
    EXPECT_EQ(input.take(), "+55 -55");

    constants.setCurrentUser(UserModel{.id = 3});
    settle();
    EXPECT_TRUE(buttons.handler) << "without settings of their own, those of the first user count";
}
