/*
 * Checks the program against its surroundings: shortcuts, launchers, further starts, a full disk,
 * a lost display, monitors, panels and a damaged database. Where a surrounding condition is
 * needed, a shell or an X server of the test's own is started around the program, or the test
 * speaks to the window manager through its own X11 connection. `showPanel()` and
 * `tellWindowItIsAt()` do the latter for the monitor tests. Window positions settle with a delay,
 * so frames are mostly compared after waiting.
 */
#include "device/AnsweringDevice.h"
#include "Platform/X11Connection.h"
#include "Program.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

#include <QDir>

// How the program is reached and ended from the desktop, and what it makes of a session or a file that is not as it
// should be.
class ShellScenariosTest : public testing::Test {
protected:
    // The program is declared last and so destroyed first, while bus and device are still there.
    VirtualBus bus;
    AnsweringDevice device{bus};
    Program program;
};

TEST_F(ShellScenariosTest, ThePersonQuitsWithTheKeyboardOrFromTheLauncher) {
    program.startAtHome(device);
    program.press("ctrl+q");
    EXPECT_TRUE(program.ends());
    EXPECT_TRUE(device.expect("HostClosingData"));

    program.start({"--at-login"});
    ASSERT_TRUE(program.says("Background mode ON (loginLaunch)"));
    // A start at login must leave the running program in the background, which the count at the
    // end confirms.
    EXPECT_TRUE(program.startAgain({"--at-login"}));
    EXPECT_TRUE(program.startAgain({"-session", "1_2"})) << "by a session manager that has it in a saved session";
    // GLib reads the entry as a launcher does.
    QProcess launcher;
    // With the same environment the launched command finds the same folders and reaches the
    // program that is already running.
    launcher.setProcessEnvironment(program.environment);
    launcher.start("gio", {"launch", program.dataFolder() + "/../applications/velmora-desk.desktop"});
    EXPECT_TRUE(program.sees("Plugins"));
    EXPECT_TRUE(program.startAgain({"--quit"}));
    EXPECT_TRUE(program.ends());
    // The one time is the launcher's.
    EXPECT_EQ(program.console().count("Main window shown from Dock"), 1) << "not for the other starts at login";
}

TEST_F(ShellScenariosTest, AStartWaitsForTheFormerProgramToEnd) {
    program.startAtHome(device);
    program.press("ctrl+q");
    // Puts the next start into the short time in which the former program is ending but not gone.
    ASSERT_TRUE(program.says("App is quitting"));
    // A process of its own, as `startAgain()` would wait for its end, while this one is meant to
    // stay and become the running program.
    QProcess next;
    next.setProcessEnvironment(program.environment);
    next.start(program.executable, QStringList());
    EXPECT_TRUE(program.ends());
    EXPECT_TRUE(program.sees("Plugins"));
    // The first program has ended, so this reaches `next`.
    EXPECT_TRUE(program.startAgain({"--quit"}));
    EXPECT_TRUE(next.waitForFinished(-1));
}

TEST_F(ShellScenariosTest, AStartThatAFullDiskPreventsCanBeBrokenOff) {
    // Bash runs in the program's place and gets the real path as its last argument, which after
    // `-c` and the script is `$0`.
    const QString executable = std::exchange(program.executable, "bash");
    // With a file size limit of 0 no file can grow. Exceeding it would normally kill by XFSZ;
    // ignored, which the program inherits, it makes the write fail instead. The console goes to a
    // pipe, which has no such limit, so `read` can wait for the first line. Then `kill` sends
    // TERM, and the status must be 1. Had the signal itself ended the program, it would be 128 +
    // 15 = 143.
    program.start({"-c", "trap '' XFSZ; ulimit -f 0; exec 3< <(exec \"$0\"); read -ru 3; kill $!; wait $!; [ $? = 1 ]",
                   executable});
    EXPECT_TRUE(program.ends());
}

TEST_F(ShellScenariosTest, ALogoutSaysNothingAgainstANewVersion) {
    // Two bundles, the newer of which links to the former, so there is a version to go back to.
    const TestFiles files{{"new.app/version", "2.0\n"}, {"former.app/version", "1.0\n"}};
    const QString bundle = files.path() + "/new.app", former = files.path() + "/former.app";
    for (const QString &each : {bundle, former})
        ASSERT_TRUE(QFile::copy(program.executable, each + "/Velmora_Desk"));
    ASSERT_TRUE(QFile::link(former, bundle + "/former"));
    // Another test's display must not take the place of this one as soon as it is gone.
    const QString name = ':' + QString::number(1000 + getpid() % 50000);
    QProcess display;
    // Xvfb writes its number to the given descriptor, here its output, when it accepts
    // connections. The first output therefore means that the program can start.
    display.start("Xvfb", QStringList{name, "-displayfd", "1"});
    ASSERT_TRUE(display.waitForReadyRead(-1));
    program.environment.insert("DISPLAY", name);
    program.environment.insert("WAYLAND_DISPLAY", "wayland-0");
    program.executable = "sh";
    // `cat` ends only when the last process that holds the pipe has ended, and the shell with it.
    // The status is that of `cat`, so the program may end with another when its display goes.
    program.start({"-c", '"' + bundle + "/Velmora_Desk\" | cat"}); // with all that it starts
    ASSERT_TRUE(program.says("applicationDidFinishLaunching END"));
    // The display disappears under the running program, as at a logout.
    display.kill();
    EXPECT_TRUE(program.ends());
    // Still the new version: losing the display was not taken for a failure that calls for the
    // former one.
    EXPECT_EQ(contentOf(bundle + "/version"), "2.0\n");
}

TEST_F(ShellScenariosTest, TheProgramEndsWellAfterAMessageOutsideItsWindow) {
    program.startAtHome(device);
    // The delay is "soon" instead of a number, so the task can be stored and shown but not carried
    // out.
    device.sendLine(
        R"({"method":"create","dataType":"RapidData","rapidData":[{"userId":1,"rapidDetails":[{"rapidId":70,)"
        R"("rapidName":"Wait","rapidCategoryId":2,"rapidActions":[{"actionType":"Delay","actionId":0,)"
        R"("actionName":"Delay","windows":"soon","mac":"soon"}]}]}]})");
    program.click(ListItem("Rapid Tasks"));
    EXPECT_TRUE(program.sees("Wait"));
    // The device triggers the task, so it fails without a click in the window.
    device.sendLine(R"({"method":"open","dataType":"RapidTriggerData",)"
                    R"("rapidTriggerData":{"categoryId":2,"rapidId":70,"rapidName":"Wait"}})");
    EXPECT_TRUE(program.says("Task 70 was stopped"));
    program.press("ctrl+q");
    EXPECT_TRUE(program.ends());
}

TEST_F(ShellScenariosTest, TheProgramGoesOnWhenNobodyReadsItsConsoleAnyMore) {
    // `head` leaves after one byte, and from then on each write to the console fails. With
    // `pipefail` the pipeline reports the program's failure even though `head` has ended well.
    const QString command = '"' + program.executable + "\" | head -c 1";
    program.executable = "bash";
    program.start({"-o", "pipefail", "-c", command});
    EXPECT_TRUE(program.sees("Start"));
    program.press("ctrl+q");
    EXPECT_TRUE(program.ends());
}

TEST_F(ShellScenariosTest, AWindowThatIsOpenedAgainIsAsThePersonHasLeftIt) {
    program.startAtHome(device);
    program.click(ListItem("Nav Swipe"));
    program.click("Corner Swipes");
    program.click(Switch("Copy or Paste"));
    program.scroll("Corner Swipes", 2);
    const QRect first = program.areaOf(ListItem("Home"));
    // The title bar is found from a control: 60 pixels above the upper right corner of "Settings".
    const QPoint titleBar = program.areaOf("Settings").topRight() - QPoint(0, 60);
    program.dragAt(titleBar, titleBar + QPoint(80, 50));
    // Areas are places on the screen, so one comparison covers both the window's position and how
    // far the page is scrolled.
    const QRect before = program.areaOf(ListItem("Home"));
    const QRect chosen = program.areaOf(Switch("Copy or Paste"));
    // Makes sure that the drag has moved the window; otherwise equal places later would prove
    // nothing.
    EXPECT_NE(before, first);
    program.closeWindow();
    ASSERT_TRUE(program.says("Background mode ON (userClosedWindow)"));
    EXPECT_TRUE(program.startAgain());
    EXPECT_EQ(program.areaOf(Switch("Copy or Paste").focused()), chosen);
    EXPECT_EQ(program.areaOf(ListItem("Home")), before);

    program.dragAt(titleBar + QPoint(80, 50), {1900, 1000}); // as far as if its screen had been unplugged
    program.closeWindow();
    ASSERT_TRUE(program.says("Background mode ON (userClosedWindow)"));
    EXPECT_TRUE(program.startAgain());
    // The result is not needed. The call finds the item, so the frame is read when the page is
    // shown again.
    program.areaOf(ListItem("Home"));
    EXPECT_TRUE(QRect(0, 0, 1920, 1200).contains(program.windowFrame()));

    // Desktops are counted from 0, so 1 is the second one. The window must have left the front
    // before the next start can bring it back.
    const X11Connection x11;
    const xcb_window_t window = x11.frontWindow();
    x11.askWindowManager("_NET_WM_DESKTOP", window, {1});
    ASSERT_TRUE(eventually([&] { return x11.frontWindow() != window; }));
    EXPECT_TRUE(program.startAgain());
    EXPECT_TRUE(eventually([&] { return x11.frontWindow() == window; })) << "it was on another desktop";
    EXPECT_TRUE(program.quit());
}

TEST_F(ShellScenariosTest, AllOfTheWindowIsSeenWhenTheScreenGetsSmaller) {
    program.start();
    ASSERT_TRUE(program.sees("Start"));
    QSize display;
    // Refers to `display` itself, so each call uses the size set last.
    const auto isAllSeen = [&] { return QRect({}, display).contains(program.windowFrame()); };
    for (const QSize smaller : {QSize(1400, 900), {1024, 600}}) { // the first one has room for all of it elsewhere
        // The assignment inside the call keeps the size that is checked and the size that is set
        // the same.
        program.resizeDisplay(display = smaller);
        EXPECT_TRUE(eventually(isAllSeen));
    }
    program.closeWindow();
    ASSERT_TRUE(program.says("Background mode ON (userClosedWindow)"));
    EXPECT_TRUE(program.startAgain());
    // The next page must not make the window outgrow the small screen.
    program.click("Start");
    EXPECT_TRUE(isAllSeen());
}

// A panel keeps the strip free between the edge of the whole desktop and its own far side.
void showPanel(const X11Connection &x11, const QRect &place, const std::array<quint32, 12> &strip) {
    const xcb_window_t panel = x11.createHiddenWindow();
    const std::array<quint32, 4> geometry{quint32(place.x()), quint32(place.y()), quint32(place.width()),
                                          quint32(place.height())};
    xcb_configure_window(x11, panel,
                         XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y | XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT,
                         geometry.data());
    const xcb_atom_t dock = x11.atom("_NET_WM_WINDOW_TYPE_DOCK");
    // Type, strip and hints are set before the window is mapped, since the window manager reads
    // them when it takes it over.
    xcb_change_property(x11, XCB_PROP_MODE_REPLACE, panel, x11.atom("_NET_WM_WINDOW_TYPE"), XCB_ATOM_ATOM, 32, 1,
                        &dock);
    xcb_change_property(x11, XCB_PROP_MODE_REPLACE, panel, x11.atom("_NET_WM_STRUT_PARTIAL"), XCB_ATOM_CARDINAL, 32,
                        strip.size(), strip.data());
    // The first number holds the flags, and 1 says that the person chose the position. The other
    // 17 are 0.
    const std::array<quint32, 18> placed{1}; // by the person: else the window manager chooses where it lies
    xcb_change_property(x11, XCB_PROP_MODE_REPLACE, panel, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, 32,
                        placed.size(), placed.data());
    xcb_map_window(x11, panel);
    // Once listed, the panel is known to the window manager, and the program can start.
    EXPECT_TRUE(eventually([&] { return x11.numbers(x11.root(), "_NET_CLIENT_LIST").contains(panel); }));
}

TEST_F(ShellScenariosTest, TheWindowSparesOnlyThePanelsOfItsMonitor) {
    program.splitDisplay(1400);
    const X11Connection x11;
    // The strip is left, right, top and bottom, then a start and an end for each. Here 100 pixels
    // are kept free at the bottom, from x = 0 to 1399.
    showPanel(x11, {0, 1100, 1400, 100}, {0, 0, 0, 100, 0, 0, 0, 0, 0, 0, 0, 1399}); // along the lower edge
    // Counted from the left edge of the desktop, 1400 + 50 = 1450 pixels. Taken literally, that
    // covers the whole first monitor down to y = 999, although the panel lies on the second.
    showPanel(x11, {1400, 0, 50, 1000}, {1450, 0, 0, 0, 0, 999, 0, 0, 0, 0, 0, 0});  // between the monitors
    program.start();
    ASSERT_TRUE(program.sees("Start"));
    const QRect frame = program.windowFrame();
    // The lower panel does count: 1200 - 100 = 1100.
    EXPECT_TRUE(QRect(0, 0, 1400, 1100).contains(frame));
    EXPECT_GT(frame.height(), 850) << "there is room for all of it";
    EXPECT_TRUE(program.quit());
}

// Sends the window the notice of its position that a window manager would send, without moving it.
void tellWindowItIsAt(QPoint place) {
    const X11Connection x11;
    const xcb_window_t window = x11.frontWindow();
    // The notice carries a size as well. It has to be the present one, or the program would take
    // it for a resize.
    const auto size = x11.answer(xcb_get_geometry_reply, xcb_get_geometry(x11, window));
    ASSERT_TRUE(size);
    xcb_configure_notify_event_t event{};
    event.response_type = XCB_CONFIGURE_NOTIFY;
    event.event = event.window = window;
    event.x = qint16(place.x());
    event.y = qint16(place.y());
    event.width = size->width;
    event.height = size->height;
    xcb_send_event(x11, false, window, XCB_EVENT_MASK_STRUCTURE_NOTIFY, reinterpret_cast<const char *>(&event));
    // xcb collects requests, and without this the notice could stay in the buffer.
    x11.flush();
}

TEST_F(ShellScenariosTest, TheWindowComesToRestBetweenTwoMonitors) {
    program.splitDisplay(1400);
    program.start();
    ASSERT_TRUE(program.sees("Start"));
    // On a busy machine the desktop puts a window that was let go in place after a while.
    const auto restingFrame = [&] {
        // `frame` starts empty, so there are at least two readings, a second apart, and the loop
        // ends when two in a row agree.
        QRect frame, before;
        do {
            before = std::exchange(frame, program.windowFrame());
            std::this_thread::sleep_for(std::chrono::seconds(1));
        } while (frame != before);
        return frame;
    };
    // Not its height: Openbox may leave the handle that it gives a window while that is resized.
    const int width = restingFrame().width();
    const auto drag = [&](int distance) {
        const QRect before = restingFrame();
        // A point on the title bar, 100 pixels from the left edge of the frame and 5 below its
        // top.
        const QPoint titleBar = before.topLeft() + QPoint(100, 5);
        // The function given here runs before the button is released, so the window is checked
        // while still held.
        program.dragAt(titleBar, titleBar + QPoint(distance, 0), [&] {
            // Openbox tells a window only afterwards where it is, others meanwhile.
            tellWindowItIsAt(before.topLeft() + QPoint(distance, 0));
            EXPECT_EQ(restingFrame().width(), before.width()) << "it changed in the person's hand";
        });
    };
    drag(900); // halfway
    // The small monitor is 1920 - 1400 = 520 pixels wide.
    EXPECT_TRUE(eventually([&] { return restingFrame().width() <= 520; })) << "it fits the small one";
    drag(-900);
    // Back on the large monitor it regains its former width and does not keep the narrow one.
    EXPECT_TRUE(eventually([&] { return restingFrame().width() == width; }));
    EXPECT_TRUE(program.quit());
}

TEST_F(ShellScenariosTest, InAWaylandSessionThePersonGoesOnAndIsNotAskedAgain) {
    // The session claims to be Wayland, while Qt is kept on X11, where the test can see and use
    // the window.
    program.environment.insert("XDG_SESSION_TYPE", "wayland");
    program.environment.insert("QT_QPA_PLATFORM", "xcb");
    program.makeProfile("Alice");
    device.plug();
    program.start();
    EXPECT_TRUE(program.sees("Continue Anyway"));
    program.press("Return");
    EXPECT_TRUE(program.sees("Your Name"));
    EXPECT_TRUE(program.quit());
    program.start();
    // "Start" in place of the question: the answer was kept from the first run.
    EXPECT_TRUE(program.sees("Start"));
    EXPECT_TRUE(program.quit());
}

TEST_F(ShellScenariosTest, TheDeviceFillsADatabaseThatWasDamaged) {
    program.startAtHome(device);
    EXPECT_TRUE(program.quit());
    // Replaces the whole database with bytes that SQLite cannot read. The program has to have
    // ended, so that it does not write to the file meanwhile.
    const QString file = writeFile(program.dataFolder() + "/VelmoraDataBase.db", QByteArray(5000, 'x'));

    program.start();
    EXPECT_TRUE(program.sees("Plugins"));
    EXPECT_TRUE(program.quit());
    // The row can only come from the device, which still holds the profile.
    EXPECT_TRUE(program.tables().contains("Users: 1 | Alice | 1"));
    // The unreadable file is kept beside the new one, not deleted.
    EXPECT_TRUE(QFile::exists(file + ".damaged"));
}
