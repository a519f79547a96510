/*
 * Drives the desktop's actions and looks at what reaches the other side: D-Bus services, the X
 * server, the clipboard, or files that small programs write. The classes at the top are those
 * services; each test registers what it needs on a connection of its own and reads their fields
 * afterwards. The fixture owns the clock, the queues and the actions. Actions that ask a service
 * of this thread run on the worker, so that this thread can answer. Environment variables choose
 * the desktop and the kind of session, so a test has to put them back for the next one.
 */
#include "Platform/Programs/DesktopActions.h"
#include "Base/MainQueue.h"
#include "Base/SerialQueue.h"
#include "Base/SystemClock.h"
#include "Platform/Input/InputEvents.h"
#include "Platform/Windows/X11RunningApplications.h"
#include "Platform/X11Connection.h"
#include "support/CapturedLog.h"
#include "support/RecordingWindow.h"
#include "support/TestCompositor.h"
#include "support/TestFilePortal.h"
#include "support/TestFiles.h"
#include "support/TestMediaPlayers.h"
#include "support/TestRunningApplications.h"
#include "support/TestTextFocus.h"

#include <gtest/gtest.h>

#include <QClipboard>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusVariant>
#include <QDir>
#include <QGuiApplication>
#include <QScreen>
#include <QTemporaryDir>

#include <sys/prctl.h>

namespace {

// The services of the computer that the program asks, and what they were asked for.
class Session : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.login1.Session")

public:
    explicit Session(SleepAndLock &screen) : screen(screen) {}

    bool hasLocker = true;

public Q_SLOTS:
    // Turns the call into the state that the actions look at. With hasLocker false the call is
    // answered all the same, but the screen ends up unlocked.
    void Lock() { screen.setLocked(hasLocker); }

private:
    SleepAndLock &screen;
};

class LoginManager : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.login1.Manager")

public:
    // Keeps the calls in their order, so a test sees both what was asked and that nothing else
    // was.
    QStringList asked;

public Q_SLOTS:
    void Suspend(bool) { asked += "sleep"; }
    void PowerOff(bool) { asked += "shut down"; }
};

class LogoutPrompt : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.kde.LogoutPrompt")

public:
    bool isShown = false;

public Q_SLOTS:
    void promptShutDown() { isShown = true; }
};

class NetworkManager : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.NetworkManager")
    Q_PROPERTY(bool WirelessEnabled MEMBER isOn)

public:
    // A write to the D-Bus property lands here directly, since the property is bound to the member
    // and has no setter.
    bool isOn = true;
};

class GnomeShell : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.gnome.Shell")
    Q_PROPERTY(bool OverviewActive MEMBER isOverviewActive)

public:
    bool isOverviewActive = true;
};

// The settings of Xfce.
class Xfconf : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.xfce.Xfconf")

public:
    QString theme;

public Q_SLOTS:
    // Other names get an empty string and no error, so the caller has to cope with an empty
    // setting.
    QDBusVariant GetProperty(const QString &, const QString &name) {
        return QDBusVariant(name == "/Net/ThemeName" ? theme : QString());
    }
    void SetProperty(const QString &, const QString &name, const QDBusVariant &value) {
        if (name == "/Net/ThemeName")
            theme = value.variant().toString();
    }
};

// A window that KWin finds.
struct FoundWindow {
    // The types and their order make up the D-Bus signature (sssida{sv}): three strings, an int, a
    // double and a map.
    QString window, title, iconName;
    int kind = 100;
    double relevance = 0.8;
    QVariantMap details;
};

// Writes the fields in the order of the signature. Leaving one out or swapping two of different
// types would change the type of the whole reply.
QDBusArgument &operator<<(QDBusArgument &to, const FoundWindow &found) {
    to.beginStructure();
    to << found.window << found.title << found.iconName << found.kind << found.relevance << found.details;
    to.endStructure();
    return to;
}

// Only to register the type.
const QDBusArgument &operator>>(const QDBusArgument &from, FoundWindow &) { return from; }

class KWin : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.kde.krunner1")

public:
    QStringList activated;

public Q_SLOTS:
    // Finds the same two windows for any text. The first has the text in its title but another
    // program's icon, so a caller that goes by titles would pick the wrong one.
    void Match(const QString &text, const QDBusMessage &question) {
        const QList<FoundWindow> found = {{"1", "About " + text, "browser"}, {"2", "Notes", "editor"}};
        // The slot returns nothing, so without this Qt would send an empty reply of its own.
        question.setDelayedReply(true);
        // Looks the connection up by name: the test has to have opened it as "kwin" before anyone
        // asks.
        QDBusConnection("kwin").send(question.createReply(QVariant::fromValue(found)));
    }
    void Run(const QString &window, const QString &) { activated += window; }
};

} // namespace

class DesktopActionsTest : public testing::Test {
protected:
    // Runs the action on another thread, since it may wait for this one, and returns its answer.
    QString answerOf(const std::function<QString()> &action) {
        // The action writes to this local from the other thread. That holds only as long as
        // settle() doesn't return before the worker is done.
        QString answer;
        worker.post([&] { answer = action(); });
        settle();
        return answer;
    }

    // Members are made in this order and destroyed in the reverse one. The first four have to
    // stand before the actions, which are created with them.
    TestClock clock;
    MainQueue main;
    TestMediaPlayers players;
    SleepAndLock screen;
    std::unique_ptr<DesktopActions> desktop = DesktopActions::create(players, screen, clock, main);
    // Comes last so that it is destroyed first, while the actions that its work calls still exist.
    SerialQueue worker{"worker"};
};

TEST_F(DesktopActionsTest, AsksTheServicesOfTheComputer) {
    int lockFailures = 0;
    const Subscription listening = desktop->lockFailures.add(main, [&] { ++lockFailures; });
    // True when exactly one failure was reported. The exchange sets the counter back, so each
    // attempt is judged by itself.
    const auto lockFails = [&] {
        desktop->lockScreen();
        settle();
        return std::exchange(lockFailures, 0) == 1;
    };
    EXPECT_TRUE(lockFails()) << "without such a service";

    const QString busName = "services";
    // A connection apart from the program's own, so that the services here look like those of
    // another process.
    QDBusConnection bus = QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SYSTEM_BUS_ADDRESS"), busName);
    Session session(screen);
    LoginManager manager;
    NetworkManager network;
    // What is exported differs by object: slots for the login manager, properties for the network
    // manager, whose switch is a property and not a call.
    ASSERT_TRUE(
        bus.registerObject("/org/freedesktop/login1/session/auto", &session, QDBusConnection::ExportAllContents));
    ASSERT_TRUE(bus.registerObject("/org/freedesktop/login1", &manager, QDBusConnection::ExportAllSlots));
    ASSERT_TRUE(bus.registerObject("/org/freedesktop/NetworkManager", &network, QDBusConnection::ExportAllProperties));
    ASSERT_TRUE(bus.registerService("org.freedesktop.login1"));
    ASSERT_TRUE(bus.registerService("org.freedesktop.NetworkManager"));

    EXPECT_FALSE(lockFails());
    EXPECT_TRUE(screen.isLocked());
    // The services are the same as in the success above and the session still has its locker. What
    // is new is the name of the desktop, and it has to be enough for a failure.
    for (const char *onlySaver : {"GNOME", "X-Cinnamon"}) {
        qputenv("XDG_CURRENT_DESKTOP", onlySaver);
        EXPECT_TRUE(lockFails()) << "the person has no password";
    }
    qunsetenv("XDG_CURRENT_DESKTOP");
    // From now on Lock() is answered but leaves the screen unlocked, so an answer alone mustn't
    // count as success.
    session.hasLocker = false;
    EXPECT_TRUE(lockFails()) << "nobody has locked the screen";

    EXPECT_EQ(answerOf([&] { return desktop->sleep(); }), "");
    EXPECT_EQ(manager.asked, QStringList("sleep"));

    EXPECT_EQ(answerOf([&] { return desktop->setWiFi(false); }), "");
    EXPECT_FALSE(network.isOn);
    // Takes the connection off Qt's list; it closes when the last copy is gone, here at the end of
    // the test. The service names are free then, and the next test starts without them.
    QDBusConnection::disconnectFromBus(busName);
}

TEST_F(DesktopActionsTest, LocksTheScreenAsTheDesktopsMenuDoesWhereNobodyHearsTheLoginManager) {
    const QTemporaryDir programs;
    const QString command = programs.filePath("xflock4"), called = programs.filePath("called");
    // The redirection alone creates an empty file, so the script needs no other program to leave
    // its trace.
    writeFile(command, "#!/bin/sh\n>" + called.toUtf8() + "\n");
    QFile::setPermissions(command, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    const QByteArray path = qgetenv("PATH");
    // The folder goes in front, so that this xflock4 is found before an installed one, while the
    // rest of the path still serves other programs.
    qputenv("PATH", QByteArray(programs.path().toUtf8() + ":" + path));
    qputenv("XDG_CURRENT_DESKTOP", "XFCE");
    SystemClock time; // a program has to start
    // Hides the fixture's object of the same name. It is created after the variables are set and
    // with a clock that really runs.
    const auto desktop = DesktopActions::create(players, screen, time, main);

    CapturedLog log;
    desktop->lockScreen(); // returns before the locker has started
    // The condition also plays the locker: once the script has left its file, the screen counts as
    // locked, and then the log has to say so.
    EXPECT_TRUE(waitUntil([&] {
        screen.setLocked(QFile::exists(called));
        return log.take().contains("✅ [Lock] Locked via SACLockScreenImmediate");
    }));
    qputenv("PATH", path);
    qunsetenv("XDG_CURRENT_DESKTOP");
}

TEST_F(DesktopActionsTest, ShutsDownOnlyWhenThePersonWasAsked) {
    const auto shutDown = [&] { return answerOf([&] { return desktop->shutDown(); }); };
    int doubts = 0;
    const Subscription listening = desktop->shutDownDoubts.add(main, [&] { ++doubts; });
    const QString busName = "services";
    QDBusConnection bus = QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SYSTEM_BUS_ADDRESS"), busName);
    LoginManager manager;
    ASSERT_TRUE(bus.registerObject("/org/freedesktop/login1", &manager, QDBusConnection::ExportAllSlots));
    ASSERT_TRUE(bus.registerService("org.freedesktop.login1"));

    // The steps by the clock: at 0 s a refusal and a first doubt, again at 0 s a refusal without a
    // new doubt, after 1 h a second doubt because the first has lapsed, and 5 s later the
    // shutdown.
    EXPECT_NE(shutDown(), "") << "no desktop asks";
    EXPECT_NE(shutDown(), "") << "a double click";
    EXPECT_EQ(doubts, 1);
    clock.advance(1h);
    EXPECT_NE(shutDown(), "") << "the person has forgotten the question";
    EXPECT_EQ(doubts, 2);
    // Up to here three requests have been refused, and none of them may have reached the login
    // manager.
    EXPECT_EQ(manager.asked, QStringList());
    clock.advance(5s);
    EXPECT_EQ(shutDown(), "");
    EXPECT_EQ(manager.asked, QStringList("shut down"));

    // KDE's session runs, and what asks starts when it is called.
    LogoutPrompt prompt;
    ASSERT_TRUE(bus.registerObject("/LogoutPrompt", &prompt, QDBusConnection::ExportAllSlots));
    // ksmserver gets a name but no object: its presence is what marks the session. The call itself
    // goes to LogoutPrompt.
    ASSERT_TRUE(bus.registerService("org.kde.ksmserver") && bus.registerService("org.kde.LogoutPrompt"));
    EXPECT_EQ(shutDown(), "");
    // Waits because the answer may be there before the prompt has been called.
    EXPECT_TRUE(waitUntil([&] { return prompt.isShown; }));
    // Still the one entry from before: with a prompt on the screen the computer mustn't be shut
    // down directly as well.
    EXPECT_EQ(manager.asked.size(), 1);
    QDBusConnection::disconnectFromBus(busName);
}

TEST_F(DesktopActionsTest, ChangesTheAppearance) {
    // This backend of GSettings keeps its values in a text file below the configuration folder,
    // where the test can read them.
    qputenv("GSETTINGS_BACKEND", "keyfile");
    EXPECT_EQ(desktop->setDarkAppearance(true), "");
    // Read without waiting, so the value has to be on the disk when the call returns. The quotes
    // in the expected text belong to GVariant's way of writing strings.
    const QByteArray settings = contentOf(qEnvironmentVariable("XDG_CONFIG_HOME") + "/glib-2.0/settings/keyfile");
    EXPECT_TRUE(settings.contains("color-scheme='prefer-dark'"));
}

TEST_F(DesktopActionsTest, ChangesTheThemeWhereThatMakesTheDesktopDark) {
    qputenv("GSETTINGS_BACKEND", "keyfile");
    qputenv("XDG_CURRENT_DESKTOP", "XFCE");
    const auto turn = [&](bool dark) { return answerOf([&] { return desktop->setDarkAppearance(dark); }); };
    // Nobody owns the name org.xfce.Xfconf yet, so the theme can't be asked for and the action has
    // to return an error.
    EXPECT_NE(turn(true), "") << "it doesn't tell its theme";

    QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "xfconf");
    Xfconf settings;
    ASSERT_TRUE(bus.registerObject("/org/xfce/Xfconf", &settings, QDBusConnection::ExportAllSlots));
    ASSERT_TRUE(bus.registerService("org.xfce.Xfconf"));
    // A theme is found by its stylesheet. "Fine" gets a dark form beside it; "Plain", used further
    // down, has none.
    for (const char *theme : {"Fine", "Fine-Dark"})
        writeFile(qEnvironmentVariable("XDG_DATA_HOME") + "/themes/" + theme + "/gtk-3.0/gtk.css", "\n");
    settings.theme = "Fine";
    // Light is asked for while a light theme is set, so the theme has to stay as it is.
    EXPECT_EQ(turn(false), "");
    EXPECT_EQ(settings.theme, "Fine");
    EXPECT_EQ(turn(true), "");
    EXPECT_EQ(settings.theme, "Fine-Dark");
    EXPECT_EQ(turn(false), "");
    EXPECT_EQ(settings.theme, "Fine");
    settings.theme = "Plain"; // the person's choice, for older programs and without a dark form
    // "Plain" has no dark form, so the dark theme used last takes over. "Plain" has to be
    // remembered meanwhile, as the next switch to light expects it and not "Fine".
    EXPECT_EQ(turn(true), "");
    EXPECT_EQ(settings.theme, "Fine-Dark") << "as the last time";
    EXPECT_EQ(turn(false), "");
    EXPECT_EQ(settings.theme, "Plain") << "the person has it back";
    // This name begins with "Fine-Dark", so a mere look at the beginning would take the desktop
    // for dark already and change nothing.
    settings.theme = "Fine-Darker";
    EXPECT_EQ(turn(true), "");
    EXPECT_EQ(settings.theme, "Fine-Dark") << "only its titles were dark";

    // The Xfce service still runs here, so the refusal can't come from a missing service.
    qputenv("XDG_CURRENT_DESKTOP", "LXQt");
    EXPECT_NE(turn(true), "") << "nothing here would be dark";
    qunsetenv("XDG_CURRENT_DESKTOP");
    QDBusConnection::disconnectFromBus("xfconf");
}

TEST_F(DesktopActionsTest, ArrangesTheWindowInFront) {
    QRasterWindow window;
    window.setGeometry(100, 100, 300, 300);
    window.show();
    window.requestActivate();
    const X11Connection x11;
    // The actions work on the window that the window manager names as active. Without this wait
    // they could run before the new window is in front.
    ASSERT_TRUE(waitUntil([&] { return x11.numbers(x11.root(), "_NET_ACTIVE_WINDOW").value(0) == window.winId(); }));
    // Hides the fixture's member of the same name within this test.
    const QSize screen = window.screen()->size();

    for (const bool right : {true, false}) {
        EXPECT_EQ(desktop->snapFrontWindow(right), "");
        // On a screen 1000 wide the right half starts at 500 and is 500 wide, the left one starts
        // at 0.
        const QRect half(right ? screen.width() / 2 : 0, 0, screen.width() / 2, screen.height());
        EXPECT_TRUE(waitUntil([&] { return window.frameGeometry() == half; }));
    }
    // A window that draws its own shadow tells its width in this property. The visible part has to
    // fill the half, so the window itself must be larger.
    const quint32 shadow[] = {10, 20, 30, 40}; // left, right, top, bottom
    xcb_change_property(x11, XCB_PROP_MODE_REPLACE, window.winId(), x11.atom("_GTK_FRAME_EXTENTS"), XCB_ATOM_CARDINAL,
                        32, 4, shadow);
    // The server has to know the property before the next call, or the window would be placed as
    // if it had no shadow.
    x11.sync();
    EXPECT_EQ(desktop->snapFrontWindow(false), "");
    // Left: 0 - 10 = -10. Top: 0 - 30 = -30. The width grows by 10 + 20 = 30 and the height by 30
    // + 40 = 70, so that the visible right edge lies at half the screen.
    const QRect around(-10, -30, screen.width() / 2 + 30, screen.height() + 70);
    EXPECT_TRUE(waitUntil([&] { return window.frameGeometry() == around; }));
    // The same call is made twice: the first has to fill the screen, the second has to undo it.
    for (const Qt::WindowState state : {Qt::WindowFullScreen, Qt::WindowNoState}) {
        EXPECT_EQ(desktop->toggleFullScreen(), "");
        EXPECT_TRUE(waitUntil([&] { return window.windowState() == state; }));
    }
    // Stands last, because afterwards this window is no longer in front for another action.
    EXPECT_EQ(desktop->minimizeFrontWindow(), "");
    EXPECT_TRUE(waitUntil([&] { return window.windowState() == Qt::WindowMinimized; }));
}

// The person's folder for pictures, which isn't there yet.
static QDir picturesIn(const QTemporaryDir &folder) {
    const QString path = folder.filePath("not there yet");
    // Replaces the person's list of folders. The path contains spaces and is only named here, so
    // whoever saves a picture has to create the folder.
    writeFile(qEnvironmentVariable("XDG_CONFIG_HOME") + "/user-dirs.dirs",
              "XDG_PICTURES_DIR=\"" + path.toUtf8() + "\"\n");
    return QDir(path);
}

TEST_F(DesktopActionsTest, TakesScreenshots) {
    const QSize screen = QGuiApplication::primaryScreen()->size();
    // The first argument lets the person mark a part, the second sends the picture to the
    // clipboard instead of a file.
    desktop->takeScreenshot(false, true);
    EXPECT_TRUE(waitUntil([&] { return QGuiApplication::clipboard()->image().size() == screen; }));

    const QTemporaryDir folder;
    const QDir pictures = picturesIn(folder);
    // Three in a row, most likely within the same second, have to become three files; a name made
    // of the time alone could overwrite one.
    desktop->takeScreenshot(false, false);
    desktop->takeScreenshot(false, false);
    desktop->takeScreenshot(false, false);
    EXPECT_TRUE(waitUntil([&] { return pictures.entryList({"Screenshot *.png"}).size() == 3; }));

    const TestRunningApplications running;
    const TestTextFocus focus;
    const auto input = InputEvents::create(*desktop, running, focus, clock, main, worker);
    // Plays the person who drags from one corner to the other. The button may go down only when
    // the window for marking has the focus, and the clipboard is read only after all windows are
    // gone.
    const auto mark = [&](QPoint from, QPoint to) {
        input->movePointer(from);
        desktop->takeScreenshot(true, true);
        EXPECT_TRUE(waitUntil([&] { return QGuiApplication::focusWindow() != nullptr; }));
        input->postButton(MouseButton::Left, true);
        // Without a way to go there is no movement at all, which makes it a plain click.
        if (to != from)
            input->movePointer(to);
        input->postButton(MouseButton::Left, false);
        EXPECT_TRUE(waitUntil([&] { return QGuiApplication::allWindows().isEmpty(); }));
        return QGuiApplication::clipboard()->image().size();
    };
    // Both corners count: 209 - 110 + 1 = 100 wide and 169 - 120 + 1 = 50 high.
    EXPECT_EQ(mark({110, 120}, {209, 169}), QSize(100, 50));
    // Dragged up and to the left: 209 - 10 + 1 = 200 by 169 - 20 + 1 = 150.
    EXPECT_EQ(mark({209, 169}, {10, 20}), QSize(200, 150)) << "from the other corner";
    // The size is the one from before, since the clipboard has to keep its picture.
    EXPECT_EQ(mark({50, 50}, {50, 50}), QSize(200, 150)) << "a click marks nothing";
}

TEST_F(DesktopActionsTest, LetsTheDesktopOfAWaylandSessionTakeAScreenshot) {
    const QTemporaryDir folder;
    const QString file = folder.filePath("from the desktop.png");
    // The small size tells this picture from one of the whole screen.
    QImage picture(30, 20, QImage::Format_RGB32);
    picture.fill(Qt::red);
    picture.save(file);
    const TestFilePortal portal({file});
    const QDir pictures = picturesIn(folder);
    // This variable makes the session count as one of Wayland, so the picture comes from the
    // portal and not from the X server.
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    desktop->takeScreenshot(false, true);
    EXPECT_TRUE(waitUntil([&] { return QGuiApplication::clipboard()->image().size() == picture.size(); }));
    qunsetenv("WAYLAND_DISPLAY");
    EXPECT_TRUE(pictures.exists()) << "not every desktop makes it";
    EXPECT_FALSE(QFile::exists(file)) << "it is on the clipboard only";

    // An empty file is no picture: the portal reports success, and the failure shows only when the
    // file is read.
    writeFile(file, "");
    CapturedLog log;
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    desktop->takeScreenshot(false, true);
    EXPECT_TRUE(waitUntil([&] { return log.take().contains("❌ The desktop's screenshot can't be read"); }));
    qunsetenv("WAYLAND_DISPLAY");
    EXPECT_TRUE(QFile::exists(file)) << "what isn't on the clipboard stays where it is";
    EXPECT_EQ(QGuiApplication::clipboard()->image().size(), picture.size());

    // The file was emptied above and has to hold a picture again for the third attempt.
    picture.save(file);
    TestCompositor compositor;
    desktop->takeScreenshot(false, true);
    EXPECT_TRUE(waitUntil([&] { return !compositor.fetch("image/png").isEmpty(); })) << "for Wayland programs, too";
}

TEST_F(DesktopActionsTest, StartsPrograms) {
    const QTemporaryDir folder;
    QFile entry(folder.filePath("entry.desktop"));
    ASSERT_TRUE(entry.open(QFile::WriteOnly));
    // The quoted argument has a space, a semicolon and an apostrophe. The file appears under this
    // name only if they reach touch as one argument; %U has to go, as there is no address.
    entry.write("[Desktop Entry]\nType=Application\nName=Copy\nExec=touch \"" + folder.path().toUtf8() +
                "/it's; here\" %U\n");
    // Closing writes out what is still buffered, so that the launch reads a whole entry.
    entry.close();
    EXPECT_EQ(desktop->launch({.path = entry.fileName()}).error, "");
    EXPECT_TRUE(waitUntil([&] { return QFile::exists(folder.filePath("it's; here")); }));
    EXPECT_NE(desktop->launch({.path = folder.filePath("none.desktop")}).error, "");
    int failures = 0;
    const Subscription listening = desktop->openFailures.add(main, [&] { ++failures; });
    // The failure is both returned and reported. The report goes through the main queue, hence
    // settle() before the counter is read.
    EXPECT_NE(desktop->open(QUrl("https://example.com")), "");
    settle();
    EXPECT_EQ(failures, 1);
}

TEST_F(DesktopActionsTest, ClosesTheOverviewInWhichAProgramWouldStaySmall) {
    QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "shell");
    GnomeShell shell;
    ASSERT_TRUE(bus.registerObject("/org/gnome/Shell", &shell, QDBusConnection::ExportAllProperties));
    ASSERT_TRUE(bus.registerService("org.gnome.Shell"));
    desktop->launch({.path = installEntry("true", "Name=True\nExec=true")});
    // The overview is closed by a write from the other side of the bus, which needs this thread to
    // handle events, so a wait is needed instead of a direct check.
    EXPECT_TRUE(waitUntil([&] { return !shell.isOverviewActive; }));
    // Opened again for the second way a program comes forward, activation in place of a launch.
    shell.isOverviewActive = true;
    X11RunningApplications().activate({.name = "In front, of a Wayland session"});
    EXPECT_TRUE(waitUntil([&] { return !shell.isOverviewActive; }));
    QDBusConnection::disconnectFromBus("shell");
}

TEST_F(DesktopActionsTest, HandsAnAddressOverAsOneArgument) {
    // Prints each argument followed by a bar. The text goes to another name first and is then
    // renamed, so the wait below can't meet a half-written file.
    const TestFiles files{{"show", "#!/bin/sh\nprintf '%s|' \"$@\" >\"${0%/*}/shown.new\"\n"
                                   "mv \"${0%/*}/shown.new\" \"${0%/*}/shown\"\n"}};
    const QString program = files.path() + "/show";
    // A script has to be readable as well as executable, because the shell opens it.
    QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
    const QString entry = installEntry("show", "Name=Show\nExec=" + program.toUtf8() + " --new-tab %u");
    // Full of characters that mean something to a shell. One pass through a shell would split the
    // address or run a part of it.
    const QUrl address("http://example.com/a;b?c='$(id)'&d=%20\\`e`");
    prctl(PR_SET_CHILD_SUBREAPER, true); // and so in the place of a first process that collects none that have ended
    const Launch launch = desktop->launch({.path = entry}, address);
    EXPECT_EQ(launch.error, "");
    EXPECT_TRUE(waitUntil([&] { return QFile::exists(files.path() + "/shown"); }));
    // Two bars mean two arguments: the option and the whole address in its encoded form.
    EXPECT_EQ(contentOf(files.path() + "/shown"), "--new-tab|" + address.toEncoded() + '|');
    EXPECT_TRUE(waitUntil([&] { return launch.hasHandedOver(); }));
    prctl(PR_SET_CHILD_SUBREAPER, false);
}

TEST_F(DesktopActionsTest, BringsForwardWhatIsOpenInAWaylandSessionOfKWin) {
    // Both the window and the list have to be known to Qt's D-Bus types, or the reply in Match()
    // couldn't be written.
    qDBusRegisterMetaType<FoundWindow>();
    qDBusRegisterMetaType<QList<FoundWindow>>();
    QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "kwin");
    KWin kwin;
    ASSERT_TRUE(bus.registerObject("/WindowsRunner", &kwin, QDBusConnection::ExportAllSlots));
    ASSERT_TRUE(bus.registerService("org.kde.KWin"));

    // It has no entry to be started by.
    const auto launch = [&](const QString &iconName) {
        return answerOf([&] { return desktop->launch({.identifier = "it", .iconName = iconName}).error; });
    };
    qputenv("XDG_CURRENT_DESKTOP", "KDE");
    // The desktop is already KDE here, but WAYLAND_DISPLAY isn't set, so KWin's windows mustn't be
    // used.
    EXPECT_NE(launch("editor"), "") << "in an X11 session";
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    // KWin answers with two windows here, too, but neither has this icon. Taking the first one
    // found would bring a stranger forward.
    EXPECT_NE(launch("player"), "") << "only windows of other programs are found";
    EXPECT_TRUE(kwin.activated.isEmpty());
    EXPECT_EQ(launch("editor"), "");
    // Window 2 has the icon asked for, although its title "Notes" doesn't contain the text.
    EXPECT_EQ(kwin.activated, QStringList("2"));
    qunsetenv("WAYLAND_DISPLAY");
    qunsetenv("XDG_CURRENT_DESKTOP");
    QDBusConnection::disconnectFromBus("kwin");
}

TEST_F(DesktopActionsTest, TellsTheDesktopWhichProgramThePersonWantsNow) {
    X11Events events;
    // Messages about starting programs are sent to the root window with this mask, so whoever
    // wants to read them has to select it there.
    const uint32_t mask = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_change_window_attributes(events.x11, events.x11.root(), XCB_CW_EVENT_MASK, &mask);
    events.x11.sync();
    QByteArray announced;
    QObject::connect(&events, &X11Events::happened, [&](const xcb_generic_event_t &event) {
        // The top bit marks events sent by another client. It is masked out, or the type wouldn't
        // compare equal.
        if ((event.response_type & 0x7f) == XCB_CLIENT_MESSAGE)
            announced.append(
                reinterpret_cast<const char *>(reinterpret_cast<const xcb_client_message_event_t &>(event).data.data8),
                20);
    });
    const QTemporaryDir folder;
    const QString told = folder.filePath("told");
    // The dollar sign passes several readers: four backslashes in C++ are two in the file, one
    // after the entry's string is read, and none after the quotes of Exec are resolved. The shell
    // then sees the plain variable.
    const QString entry = writeFile(folder.filePath("entry.desktop"),
                                    "[Desktop Entry]\nType=Application\nName=Say \"it\"\nStartupNotify=true\n"
                                    "Exec=sh -c \"echo -n \\\\$DESKTOP_STARTUP_ID > " +
                                        told.toUtf8() + "\"\n");
    EXPECT_EQ(desktop->launch({.path = entry}).error, "");
    // A zero byte ends the text, and the last piece is filled up with zeros, so one at the end
    // means that the message is complete.
    EXPECT_TRUE(waitUntil([&] { return !contentOf(told).isEmpty() && announced.endsWith('\0'); }));
    // The id in the announcement has to be the one that the program found in its environment.
    // Quotes within the name are escaped by a backslash.
    EXPECT_EQ(announced.left(announced.indexOf('\0')),
              "new: ID=" + contentOf(told) + " NAME=\"Say \\\"it\\\"\" SCREEN=0");
}

#include "DesktopActionsTest.moc"
