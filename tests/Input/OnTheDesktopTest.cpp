/*
 * Runs the input classes against a real X11 desktop, with a real clock and real windows, and
 * judges them by what other programs receive. Tasks travel from RapidActionRunner through the
 * launcher and the input events to a started program, whose text comes back through the clipboard
 * or a file. Mouse, drawing and extra button tests compare the pointer position or the program in
 * front. Because other processes answer in their own time, results are mostly polled with
 * waitUntil, and a program must be seen in front before keys are sent to it.
 */
#include "Base/Files.h"
#include "Base/SerialQueue.h"
#include "Base/SystemClock.h"
#include "Input/DrawPadHandler.h"
#include "Input/KeyShortcuts.h"
#include "Input/MouseDataHandler.h"
#include "Input/RapidActionRunner.h"
#include "Input/XButtonShortcutManager.h"
#include "InputTest.h"
#include "Platform/Windows/Clipboard.h"
#include "Platform/X11Connection.h"
#include "support/OtherProgram.h"
#include "support/TestDatabase.h"
#include "support/TestDisplay.h"
#include "support/TestFiles.h"
#include "support/TestMediaPlayers.h"
#include "support/TestPermissions.h"
#include "support/TestSound.h"
#include "support/TestTextFocus.h"

#include <QDir>
#include <QStandardPaths>

#include <xcb/xtest.h>

// The whole way from the device to other programs on a real desktop.
class OnTheDesktopTest : public InputTest {
protected:
    bool frontIs(const QString &name) {
        // With no program in front the name compared is empty, so this goes on waiting instead of
        // failing at once.
        return waitUntil([&] { return running->frontmost().value_or(RunningApplication()).name == name; });
    }

    // This clock and the input below hide the members of the same names in InputTest, so the tests
    // here run in real time and send real events.
    SystemClock clock;
    SerialQueue waiting{"worker"};
    TestMediaPlayers players;
    const SleepAndLock screen;
    const std::unique_ptr<DesktopActions> desktop = DesktopActions::create(players, screen, clock, main);
    const std::unique_ptr<RunningApplications> running = RunningApplications::create();
    TestTextFocus focus;
    // Holds references to the members above, so it has to be declared after them: members are
    // destroyed in reverse order, and it must go first.
    const std::unique_ptr<InputEvents> input = InputEvents::create(*desktop, *running, focus, clock, main, waiting);
    TestSoundOutput output;
};

TEST_F(OnTheDesktopTest, ARapidTaskOpensAProgramAndWritesInIt) {
    const QByteArray program = QCoreApplication::applicationDirPath().toUtf8() + "/other-program";
    installEntry("letters", "Name=Fine Letters\nExec=\"" + program + "\" letters late");
    // The shell puts the program in the background and ends, so the process that the launcher
    // starts is not the one that opens the window. Both entries lead to the program named "Fine
    // Letters".
    installEntry("preferred", "Name=Preferred Writer\nExec=sh -c \"'" + program + "' letters late &\"");

    TestDisplay display;
    Clipboard clipboard;
    SystemActions system{*desktop, *running, output, display, main, waiting};
    SlowWorker worker{clock};
    ApplicationLauncher launcher{waiting, worker, *desktop, *running, clock};
    RapidActionRunner runner{worker, launcher, system, input->forOthers(TypedBy::Task), focus};

    const auto press = [](const QString &keys) {
        return RapidActionSequenceModel{.ActionType = RapidSection::macros, .ActionShortcut = keys};
    };
    // The first round names the application by the identifier of its entry, the second by its
    // displayed name. The name is also written as a second text right behind the first, so the
    // clipboard must end up holding both in order, for example "Grüße你好letters".
    for (const QString name : {"letters", "Preferred Writer"}) {
        runner.runRapidActions({{.ActionType = RapidSection::applications, .ActionShortcut = name},
                                {.ActionType = RapidSection::delays, .ActionShortcut = "0.2"},
                                {.ActionType = RapidSection::texts, .ActionShortcut = "Grüße你好"},
                                {.ActionType = RapidSection::texts, .ActionShortcut = name},
                                press("55+0"),
                                press("55+8")},
                               [](const QString &problem) { ADD_FAILURE() << problem.toStdString(); });
        EXPECT_TRUE(waitUntil([&] { return clipboard.text() == "Grüße你好" + name; }))
            << clipboard.text().toStdString() << log.take().join('\n').constData();
        settle();

        ASSERT_TRUE(frontIs("Fine Letters"));
        running->quit(*running->frontmost());
        // The next round opens the same program again, so the old one must be gone or it would be
        // taken for the new one.
        EXPECT_TRUE(waitUntil([&] { return running->all().isEmpty(); }));
    }
}

TEST_F(OnTheDesktopTest, ARapidTaskWritesInAProgramThatRunsInATerminal) {
    const TestFiles files{{"note.txt", ""}};
    // The program, head, ends after one line and writes it to the file. The terminal hands the
    // line over only once Enter is pressed, so "hello" with a line break shows that both the text
    // and the key arrived.
    installEntry("notes",
                 "Name=Line Writer\nTerminal=true\nExec=sh -c \"head -n 1 >" + files.path().toUtf8() + "/note.txt\"");
    TestDisplay display;
    SystemActions system{*desktop, *running, output, display, main, waiting};
    SlowWorker worker{clock};
    ApplicationLauncher launcher{waiting, worker, *desktop, *running, clock};
    RapidActionRunner runner{worker, launcher, system, input->forOthers(TypedBy::Task), focus};
    runner.runRapidActions({{.ActionType = RapidSection::applications, .ActionShortcut = "Line Writer"},
                            {.ActionType = RapidSection::texts, .ActionShortcut = "hello"},
                            {.ActionType = RapidSection::macros, .ActionShortcut = "enter"}},
                           [](const QString &problem) { ADD_FAILURE() << problem.toStdString(); });
    EXPECT_TRUE(waitUntil([&] { return contentOf(files.path() + "/note.txt") == "hello\n"; }))
        << log.take().join('\n').constData();
    settle();
}

TEST_F(OnTheDesktopTest, ADragEndsOnTheVeryPixel) {
    MouseDataHandler mouse(hub, clock, *input);
    input->movePointer({1000, 600});
    mouse.handleCommand("DRAG_DOWN:LEFT");
    // Odd lines move by 1.75,-0.5 and even ones by -0.5,-0.25. Over 200 pairs that makes 350 - 100
    // = 250 to the right and 100 + 50 = 150 up, so 1000,600 becomes 1250,450. Rounding single
    // moves would miss this.
    for (int line = 0; line < 400; ++line)
        mouse.handleCommand(line % 2 ? "MOVE:1.75,-0.5" : "MOVE:-0.5,-0.25");
    EXPECT_EQ(input->pointerPosition(), QPoint(1250, 450));
    mouse.handleCommand("DRAG_UP");
}

TEST_F(OnTheDesktopTest, StrokesKeepTheirPlaceWhileAWindowManagerHoldsThePointer) {
    DrawPadHandler drawPad(hub, clock, *input);
    // A second connection plays the window manager. Its grab with a synchronous pointer mode
    // freezes pointer events at the server until the grab is released.
    const X11Connection manager;
    input->movePointer({100, 100});
    input->pointerPosition();
    ASSERT_TRUE(manager.answer(xcb_grab_pointer_reply,
                               xcb_grab_pointer(manager, 0, manager.root(), 0, XCB_GRAB_MODE_SYNC, XCB_GRAB_MODE_ASYNC,
                                                XCB_NONE, XCB_NONE, XCB_CURRENT_TIME)));
    // The strokes are sent while the pointer is frozen. The expected end fits 600 pixels to the
    // unit, counted from 100,100: 0.2 gives 120 to the right and 0.1 gives 60 down.
    for (const QByteArray stroke :
         {R"("DOWN","points":[[0,0],[0.2,0]])", R"("UP")", R"("DOWN","points":[[0.2,0.1]])", R"("UP")"})
        hub.processReceivedMessage(R"({"dataType":"DrawPadData","action":)" + stroke + "}");
    clock.sleep(50ms); // so long it holds on
    xcb_ungrab_pointer(manager, XCB_CURRENT_TIME);
    manager.sync();
    settle();
    EXPECT_EQ(input->pointerPosition(), QPoint(220, 160));
}

TEST_F(OnTheDesktopTest, CommandWithTabSwitchesApplications) {
    OtherProgram first("first");
    ASSERT_TRUE(frontIs("first"));
    OtherProgram second("second");
    ASSERT_TRUE(frontIs("second"));
    // A single press goes back to the program used before, so two programs take turns. Waiting for
    // the front each time keeps the next press from acting on a stale order.
    for (const char *name : {"first", "second", "first"}) {
        postKeyShortcut(*input, "55+48");
        ASSERT_TRUE(frontIs(name));
    }
}

TEST_F(OnTheDesktopTest, TheExtraButtonsSwitchApplications) {
    TestDatabase file;
    DBCentralManager db{file.path};
    NavigationsDBManager navigations{db};
    AppConstants constants;
    TestPermissions permissions;
    const auto buttons = ExtraButtons::create();
    XButtonShortcutManager manager{constants, navigations, permissions, *buttons, *input,
                                   *desktop,  output,      clock,       main,     waiting};
    navigations.hyperKey.initializeSettings(1);
    // Both settings are on before the manager is started below.
    for (const char *setting : {"smartContext", "switchApp"})
        navigations.hyperKey.updateSetting(1, setting, 1);
    manager.ensureRunning();
    settle();

    OtherProgram first("first");
    ASSERT_TRUE(frontIs("first"));
    OtherProgram second("second");
    ASSERT_TRUE(frontIs("second"));
    const X11Connection x11;
    const auto send = [&](int type, int button) {
        xcb_test_fake_input(x11, type, button, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
        // Pushes the event to the server and lets it be handled before the next one, so the four
        // events cannot be taken together or out of order.
        x11.sync();
        settle();
    };
    // Button 9 is pressed and released while 8 is held down, and the switch is checked after both
    // are up.
    send(XCB_BUTTON_PRESS, 8);
    send(XCB_BUTTON_PRESS, 9);
    send(XCB_BUTTON_RELEASE, 9);
    send(XCB_BUTTON_RELEASE, 8);
    EXPECT_TRUE(frontIs("first"));
}
