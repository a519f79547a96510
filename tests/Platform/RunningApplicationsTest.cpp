/*
 * Checks how installed programs are read from desktop entries and how running ones are followed,
 * on X11 and in Wayland sessions. The X11 tests start an OtherProgram and let it come to the
 * front, or change the properties of windows over a connection of their own. In the Wayland tests
 * this process plays the other side too: WaylandProgram answers on the accessibility bus and KWin
 * on the session bus, while WaylandRunningApplications listens. News comes over a bus or the
 * display with a delay, so a result is awaited with waitUntil() before details are compared.
 */
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Programs/InstalledApplications.h"
#include "Platform/Windows/WaylandRunningApplications.h"
#include "support/OtherProgram.h"
#include "support/RecordingWindow.h"
#include "support/TestClock.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

#include <QDBusContext>
#include <QDBusMetaType>
#include <QDBusVariant>
#include <QDBusVirtualObject>
#include <QDir>
#include <QJSEngine>

namespace {

// Adds a desktop entry to the person's own.
void install(const QString &identifier, const QByteArray &lines) {
    // The action has a group of its own after the given lines, so its Name=Other must not be taken
    // for the name of the program.
    installEntry(identifier, lines + "\n[Desktop Action New]\nName=Other\n");
}

// This program, as the accessibility bus would show another one of a Wayland desktop. Its window has the keyboard.
class WaylandProgram : public QDBusVirtualObject {
public:
    WaylandProgram(const QString &name, const QString &title, bool isLate = false) : name(name), title(title) {
        // With SubPath this one object answers for all paths below, and so plays the program as
        // well as its two windows.
        bus.registerVirtualObject("/org/a11y/atspi", this, QDBusConnection::SubPath);
        isLate ? join() : activate();
    }
    void activate() { tell(window, true); }
    // Another one of its windows does.
    void leaveOther() { tell("/org/a11y/atspi/accessible/2", false); }
    // Qt keeps a connection under its name beyond the life of the field, so it is closed here.
    // Only then is the program gone from the bus.
    ~WaylandProgram() override { QDBusConnection::disconnectFromBus(bus.name()); }

    // They are atomic, so a test may change them while calls are being answered on another thread.
    std::atomic<bool> isBusy = false, isWindowGone = false, isSilentNext = false, isStarting = false;
    std::atomic<uint> role = 0, states = 0; // of the window; another one of its windows is an ordinary one
    std::atomic<int> timesLookedAt = 0;

    QString introspect(const QString &) const override { return {}; }
    bool handleMessage(const QDBusMessage &call, const QDBusConnection &) override {
        // False means that the call is not handled, to which Qt replies with an error. This
        // differs from isSilentNext below, where true is returned without a reply and the caller
        // is left waiting.
        if (isBusy || (isWindowGone && call.path() == window))
            return false;
        const bool isOfWindow = call.path() == window;
        // exchange() clears the flag at once, so one question goes unanswered and the next one
        // gets its role.
        if (isOfWindow && call.member() == "GetRole" && isSilentNext.exchange(false))
            return true;
        if (call.member() == "GetRole") {
            // Adds 1 for the window and nothing for other paths. A test can so wait until the
            // window has been looked at often enough.
            timesLookedAt += isOfWindow;
            return bus.send(call.createReply(isOfWindow ? role.load() : 23u));
        }
        if (call.member() == "GetAttributes" && isStarting)
            return bus.send(
                call.createReply(QVariant::fromValue(QMap<QString, QString>{{"window-type", "splashscreen"}})));
        // The states are bits: the other window has bit 25, showing, but not bit 1, active.
        if (call.member() == "GetState")
            return bus.send(call.createReply(QVariant::fromValue(QList<uint>{isOfWindow ? states.load() : 1u << 25})));
        if (call.member() == "GetChildren") {
            using Reference = std::pair<QString, QDBusObjectPath>;
            // QtDBus can send types of one's own only after they are registered. The window with
            // the keyboard comes second in the list, so looking at the first child is not enough.
            qDBusRegisterMetaType<Reference>();
            qDBusRegisterMetaType<QList<Reference>>();
            return bus.send(call.createReply(QVariant::fromValue(
                QList<Reference>{{bus.baseService(), QDBusObjectPath("/org/a11y/atspi/accessible/2")},
                                 {bus.baseService(), QDBusObjectPath(window)}})));
        }
        // Whatever else is called is answered as the reading of a property: the title for the
        // window, the name of the program for any other path.
        return bus.send(call.createReply(QVariant::fromValue(QDBusVariant(isOfWindow ? title : name))));
    }

private:
    // The bus gets to know it only now, when its window already has the keyboard.
    void join() {
        // Bit 1 is the active state. It is set before the registry is told, since the window may
        // be asked about at once. No signal follows, so this state alone tells who has the
        // keyboard.
        states = 1 << 1;
        qDBusRegisterMetaType<std::pair<QString, QDBusObjectPath>>();
        bus.send(
            QDBusMessage::createMethodCall("org.a11y.atspi.Registry", "/org/a11y/atspi/accessible/root",
                                           "org.a11y.atspi.Socket", "Embed")
            << QVariant::fromValue(std::pair(bus.baseService(), QDBusObjectPath("/org/a11y/atspi/accessible/root"))));
    }
    // Sends the signal with which an accessible object tells of a changed state: the name of the
    // state, then 1 or 0.
    void tell(const QString &path, bool isActive) {
        bus.send(QDBusMessage::createSignal(path, "org.a11y.atspi.Event.Object", "StateChanged")
                 << "active" << int(isActive));
    }

    const QString name, title, window = "/org/a11y/atspi/accessible/1";
    QDBusConnection bus = AccessibleElement::connectToBus("wayland program");
};

// KWin, which runs the script that it is given.
class KWin : public QObject, protected QDBusContext {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.kde.kwin.Scripting")

public:
    KWin() {
        // The object is registered before the service, so whoever sees the name on the bus finds
        // the scripting there too.
        bus.registerObject("/Scripting", this, QDBusConnection::ExportAllSlots);
        bus.registerService("org.kde.KWin");
    }
    ~KWin() override { QDBusConnection::disconnectFromBus("kwin"); }

    // The names of the loaded scripts in the order of loading. A name loaded twice is here twice,
    // by which a test sees a script that was left behind.
    QStringList running;

    // Has the script tell of a window, or of none.
    void show(const QStringList &window) {
        // The listener is whoever loaded the last script, so a script has to be loaded before this
        // is called.
        QDBusMessage call = QDBusMessage::createMethodCall(listener, "/front", "", "frontChanged");
        // value() gives an empty text for what is missing, so an empty list tells of no window,
        // and the fifth value may be left out.
        call.setArguments({window.value(0), window.value(1), window.value(2), window.value(3), window.value(4)});
        bus.send(call);
    }

    // Runs the last script with this window in front, and returns what it says then.
    QString ask(const QString &window, const QString &question) const {
        // The engine gets just as much of KWin as the scripts need. The signals never fire, so a
        // script has to tell of the window in front as soon as it runs. callDBus() keeps in told
        // what follows its first four arguments.
        QJSEngine engine;
        engine.evaluate("var told = [], signal = {connect: () => {}};"
                        "var callDBus = (service, path, interface, method, ...values) => { told = values; };"
                        "var workspace = {windowActivated: signal, activeWindow: " +
                        window + "}; workspace.activeWindow.captionChanged = signal;");
        const QJSValue result = engine.evaluate(script);
        EXPECT_FALSE(result.isError()) << result.toString().toStdString();
        // The question is evaluated in the same engine, so it sees told and workspace as the
        // script has left them.
        return engine.evaluate(question).toString();
    }

    Q_SLOT bool unloadScript(const QString &name) { return running.removeOne(name); }
    Q_SLOT int loadScript(const QString &file, const QString &name) {
        // message() holds the call only while a slot is run for it, so the sender is noted here
        // for show().
        listener = message().service();
        script = contentOf(file);
        running += name;
        return int(running.size());
    }
    // Nothing is run at this point; ask() does that, with the window that the test wants.
    Q_SLOT void start() {}

private:
    QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "kwin");
    QString listener, script;
};

} // namespace

TEST(InstalledApplications, ReadsDesktopEntries) {
    // In a desktop entry \s stands for a space. The icon loses its ending, and NoDisplay keeps the
    // program out of the menus but not out of the list.
    install("org.example.Notes", "Name=Notes\\sof mine\nName[fr]=Bloc-notes\nIcon=notes.png\n"
                                 "StartupWMClass=notes-window\nCategories=Office;Utility;\nNoDisplay=true");
    // The first three of these are left out altogether: Hidden means deleted, an entry needs a
    // name, and the program in TryExec has to exist. The other two stay, one of them outside the
    // menus. A folder becomes part of the identifier with a dash, so folder/deep is folder-deep.
    install("gone", "Name=Gone\nHidden=true");
    install("nameless", "Exec=true");
    install("without-program", "Name=Half\nExec=true\nTryExec=/no/such/program");
    install("other-desktop", "Name=Settings\nExec=true\nOnlyShowIn=Other;");
    install("folder/deep", "Name=Deep");
    const auto find = [](const QString &identifier) {
        QList<InstalledApplication> applications = installedApplications();
        // All entries with the identifier are kept, so a program that is listed twice shows in the
        // size.
        applications.removeIf([&](const auto &application) { return application.identifier != identifier; });
        return applications;
    };

    for (const char *identifier : {"gone", "nameless", "without-program"})
        EXPECT_TRUE(find(identifier).isEmpty()) << identifier;
    EXPECT_FALSE(find("other-desktop").value(0).isInMenus);
    EXPECT_TRUE(find("folder-deep").value(0).isInMenus);
    EXPECT_EQ(find("openbox").size(), 1) << "an entry of the whole computer";
    const auto notes = find("org.example.Notes");
    ASSERT_EQ(notes.size(), 1);
    EXPECT_TRUE(notes[0].path.endsWith("/applications/org.example.Notes.desktop"));
    EXPECT_EQ(notes[0].name, "Notes of mine");
    EXPECT_EQ(notes[0].iconName, "notes");
    EXPECT_EQ(notes[0].windowClass, "notes-window");
    EXPECT_EQ(notes[0].categories, QStringList({"Office", "Utility"}));
    EXPECT_FALSE(notes[0].isInMenus);

    qputenv("LANGUAGE", "fr_CA");
    // There is no name for fr_CA, so the one for fr is taken. The name without a language stays in
    // names, and the program can be found by both.
    EXPECT_EQ(find("org.example.Notes")[0].name, "Bloc-notes");
    EXPECT_EQ(find("org.example.Notes")[0].names, QStringList({"Notes of mine", "Bloc-notes"}));
    qunsetenv("LANGUAGE");
}

TEST(InstalledApplications, AreThoseOfCinnamonsMenuToo) {
    // The program is an empty file: it is enough that it can be executed and is found in PATH.
    const TestFiles programs{{"gnome-control-center", ""}};
    QFile::setPermissions(programs.path() + "/gnome-control-center", QFile::ReadOwner | QFile::ExeOwner);
    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", QByteArray(programs.path().toUtf8() + ":" + path));
    qputenv("XDG_CURRENT_DESKTOP", "X-Cinnamon");
    // Each case has the command, further lines and whether the menu shows the entry. An entry for
    // GNOME is shown in Cinnamon too, but one for MATE is not. NoDisplay still hides it, and so
    // does the command gnome-control-center.
    const std::tuple<const char *, const char *, bool> cases[] = {
        {"true", "OnlyShowIn=GNOME;Unity;", true},
        {"true", "OnlyShowIn=GNOME;\nNoDisplay=true", false},
        {"true", "OnlyShowIn=MATE;", false},
        {"gnome-control-center", "OnlyShowIn=GNOME;Unity;", false}};
    for (const auto &[command, lines, isInMenus] : cases) {
        // Each round writes the entry anew under the same identifier and reads that one alone, so
        // the cases don't meet.
        const auto entry =
            readDesktopEntry(installEntry("gnomes", QByteArray("Name=Gnomes\nExec=") + command + '\n' + lines));
        EXPECT_EQ(entry.value_or(InstalledApplication()).isInMenus, isInMenus) << command << ' ' << lines;
    }
    qunsetenv("XDG_CURRENT_DESKTOP");
    qputenv("PATH", path);
}

TEST(InstalledApplications, AreFoundByTheClassOfTheirWindows) {
    const TestFiles programs{{"fine-abacus", ""}, {"fine-browser", ""}, {"fine-terminal", ""}, {"pen", ""}};
    for (const QFileInfo &program : QDir(programs.path()).entryInfoList(QDir::Files))
        QFile::setPermissions(program.filePath(), QFile::ReadOwner | QFile::ExeOwner);
    qputenv("PATH", (programs.path() + ":" + qEnvironmentVariable("PATH")).toUtf8());
    // The program stands behind env and an assignment and has a path. All that has to be looked
    // through to find Abacus by the class Fine-abacus.
    install("org.example.Abacus", "Name=Abacus\nExec=env LANG=C /usr/bin/fine-abacus --new-window %U");
    // The helper names this very class, but it is not in the menus, so Abacus has to win.
    install("abacus-helper", "Name=Helper\nExec=fine-abacus\nNoDisplay=true\nStartupWMClass=fine-abacus");
    // This one only uses the browser, so it is found by its own class and not by fine-browser. The
    // same goes for top and its terminal.
    install("web-mail", "Name=Web Mail\nExec=fine-browser --app-id=mail\nStartupWMClass=crx_mail");
    // By their identifiers these come before and after org.example.pen and run the same program,
    // so neither the first nor the last match would be the right one.
    for (const char *settings : {"a-pen-settings", "z-pen-settings"})
        install(settings, "Name=Pen Settings\nExec=pen --preferences");
    install("org.example.pen", "Name=Pen\nExec=pen %U");
    install("top", "Name=Top\nExec=fine-terminal -e top");
    // A class and the name that it has to lead to, where an empty name means no program. Capitals
    // don't matter, and endings as in "Pen.py" and "pen ink" are overlooked.
    const std::pair<const char *, const char *> cases[] = {{"Fine-abacus", "Abacus"},
                                                           {"org.example.abacus", "Abacus"},
                                                           {"abacus", "Abacus"},
                                                           {"Pen", "Pen"},
                                                           {"Pen.py", "Pen"},
                                                           {"pen ink", "Pen"},
                                                           {"crx_mail", "Web Mail"},
                                                           {"fine-browser", ""},
                                                           {"fine-terminal", ""},
                                                           {"env", ""},
                                                           {"", ""}};
    const QList<InstalledApplication> installed = installedApplications();
    for (const auto &[windowClass, name] : cases)
        EXPECT_EQ(applicationOfClass(windowClass, installed).value_or(InstalledApplication()).name, name)
            << windowClass;
}

TEST(InstalledApplications, OpenWhatTheySayUnlessThePersonHasChosenOne) {
    // The greatest preference is on an entry that is not in the menus, so it must not win. Between
    // the others, Editor has 5 and Office names none.
    install("a-hidden", "Name=Hidden\nExec=true\nNoDisplay=true\nInitialPreference=9\nMimeType=text/plain;");
    install("an-office", "Name=Office\nExec=true\nMimeType=text/plain;");
    install("editor", "Name=Editor\nExec=true\nInitialPreference=5\nMimeType=text/html;text/plain;");
    const auto nameOf = [](const char *macApplication) {
        return counterpartOf(macApplication, installedApplications()).value_or(InstalledApplication()).name;
    };
    EXPECT_EQ(nameOf("textedit"), "Editor");
    EXPECT_EQ(nameOf("music"), "");
    // The person's choice goes before any preference. It is awaited below, as the changed file
    // need not be noticed at once.
    writeFile(qEnvironmentVariable("XDG_CONFIG_HOME") + "/mimeapps.list",
              "[Default Applications]\ntext/plain=an-office.desktop\n");
    EXPECT_TRUE(waitUntil([&] { return nameOf("textedit") == "Office"; }));
}

TEST(RunningApplications, FollowsTheWindows) {
    install("org.example.Sums", "Name=Fine Sums\nCategories=Calculator;");
    const auto running = RunningApplications::create();
    const auto frontIs = [&](const QString &name) {
        // Without a program in front, value_or() gives one without a name, so the comparison
        // simply fails and the waiting goes on.
        return waitUntil([&] { return running->frontmost().value_or(RunningApplication()).name == name; });
    };
    const auto isVisible = [&](const QString &name) {
        const auto all = running->all();
        return std::any_of(all.begin(), all.end(), [&](const auto &application) {
            return application.name == name && application.hasVisibleWindow;
        });
    };

    OtherProgram sums("sums");
    ASSERT_TRUE(frontIs("Fine Sums"));
    const RunningApplication front = *running->frontmost();
    EXPECT_EQ(front.identifier, "org.example.Sums");
    EXPECT_EQ(front.categories, QStringList({"Calculator"}));
    EXPECT_EQ(front.processId, sums.processId());
    EXPECT_TRUE(front.hasVisibleWindow);
    {
        // No entry fits this program, so its class has to serve as both identifier and name.
        OtherProgram unknown("unknown");
        ASSERT_TRUE(frontIs("unknown"));
        EXPECT_EQ(running->frontmost()->identifier, "unknown");
        EXPECT_EQ(running->all().size(), 2);

        sums.tell("minimize");
        // A minimized program is still listed; only hasVisibleWindow turns false.
        EXPECT_TRUE(waitUntil([&] { return !isVisible("Fine Sums"); }));
        sums.tell("activate");
        EXPECT_TRUE(frontIs("Fine Sums"));
        EXPECT_TRUE(isVisible("Fine Sums"));
    }
    // The other program has ended with its block, so only sums is left.
    EXPECT_TRUE(waitUntil([&] { return running->all().size() == 1; }));
}

TEST(RunningApplications, AreBroughtToTheFrontHiddenAndAskedToQuit) {
    const auto running = RunningApplications::create();
    const auto find = [&](const QString &name) {
        const auto all = running->all();
        const auto isIt = [&](const auto &application) { return application.name == name; };
        const auto found = std::find_if(all.begin(), all.end(), isIt);
        // The result is a copy, because the list goes away with this call.
        return found == all.end() ? std::nullopt : std::optional(*found);
    };
    const auto frontIs = [&](const QString &name) {
        return waitUntil([&] { return running->frontmost().value_or(RunningApplication()).name == name; });
    };
    OtherProgram first("first");
    ASSERT_TRUE(frontIs("first"));
    OtherProgram second("second");
    ASSERT_TRUE(frontIs("second"));

    running->activate(*find("first"));
    EXPECT_TRUE(frontIs("first"));
    running->hide(*find("first"));
    // find() must still give the program here: hiding takes its window from sight but doesn't end
    // it.
    EXPECT_TRUE(waitUntil([&] { return !find("first")->hasVisibleWindow; }));
    running->activate(*find("first"));
    EXPECT_TRUE(frontIs("first"));

    const X11Connection x11;
    constexpr quint32 otherDesktop = 1;
    // Desktops are counted from 0, so this moves the window to the second one. It is then out of
    // sight, and the other program comes to the front.
    x11.askWindowManager("_NET_WM_DESKTOP", find("first")->windows.last(), {otherDesktop});
    ASSERT_TRUE(frontIs("second"));
    ASSERT_TRUE(waitUntil([&] { // the window manager writes it down last
        return x11.numbers(find("first")->windows.last(), "_NET_WM_DESKTOP").value(0) == otherDesktop;
    }));
    running->activate(*find("first"));
    EXPECT_TRUE(frontIs("first"));
    // The person has to be taken to the desktop of the window; the window isn't fetched to theirs.
    EXPECT_TRUE(waitUntil([&] { return x11.numbers(x11.root(), "_NET_CURRENT_DESKTOP").value(0) == otherDesktop; }));
    // Back on desktop 0, the second program is in front again, so quitting has to reach one that
    // is neither in front nor in sight.
    x11.askWindowManager("_NET_CURRENT_DESKTOP", x11.root(), {0});
    ASSERT_TRUE(frontIs("second"));
    running->quit(*find("first"));
    EXPECT_TRUE(waitUntil([&] { return !find("first"); }));
    EXPECT_TRUE(find("second"));
}

TEST(RunningApplications, NeitherTheDesktopNorAStartPictureIsAWindowOfTheProgramThatDrawsIt) {
    const auto running = RunningApplications::create();
    const auto frontIs = [&](const OtherProgram &program) {
        return waitUntil(
            [&] { return running->frontmost().value_or(RunningApplication()).processId == program.processId(); });
    };
    const OtherProgram files("files");
    ASSERT_TRUE(frontIs(files));
    const X11Connection x11;
    const xcb_window_t folder = x11.frontWindow();
    // The first window has the class of the folder window, so it seems to belong to the same
    // program, and only its type tells it from a folder. The second has a class of its own and is
    // the only window of its program.
    const std::pair<QByteArray, const char *> drawn[] = {
        {x11.property(folder, "WM_CLASS"), "_NET_WM_WINDOW_TYPE_DESKTOP"},
        {"starting", "_NET_WM_WINDOW_TYPE_SPLASH"},
    };
    for (const auto &[itsClass, name] : drawn) {
        const xcb_window_t window = x11.createHiddenWindow();
        // The 8 is the number of bits in an item, for text. Atoms and windows are written with 32.
        xcb_change_property(x11, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, 8, itsClass.size(),
                            itsClass.data());
        const xcb_atom_t type = x11.atom(name);
        xcb_change_property(x11, XCB_PROP_MODE_REPLACE, window, x11.atom("_NET_WM_WINDOW_TYPE"), XCB_ATOM_ATOM, 32, 1,
                            &type);
        xcb_map_window(x11, window);
        x11.sync();
        // Once the window manager lists the window, the running applications can have heard of it.
        ASSERT_TRUE(waitUntil([&] { return x11.numbers(x11.root(), "_NET_CLIENT_LIST").contains(window); }));
    }
    // When this later window is known to be in front, the two drawn before have been dealt with as
    // well, so the list can be compared.
    const OtherProgram other("other");
    ASSERT_TRUE(frontIs(other));
    const QList<RunningApplication> all = running->all();
    // The three are files, the one that is starting, and other. The desktop adds neither a program
    // nor a window to files.
    ASSERT_EQ(all.size(), 3);
    EXPECT_EQ(all[0].windows, QList<quint32>{folder});
    EXPECT_EQ(all[1].windows, QList<quint32>()) << "but it runs, and is not to be started twice";
}

TEST(RunningApplications, OursGivesWayToTheOneBefore) {
    const auto running = RunningApplications::create();
    const auto frontIs = [&](qint64 processId) {
        return waitUntil([&] { return running->frontmost().value_or(RunningApplication()).processId == processId; });
    };
    OtherProgram first("first");
    ASSERT_TRUE(frontIs(first.processId()));
    OtherProgram second("second");
    ASSERT_TRUE(frontIs(second.processId()));
    // After this, first was in front later than second, although second was started last. Going
    // back from ours therefore has to lead to first.
    running->activate(running->all().first());
    ASSERT_TRUE(frontIs(first.processId()));
    // This window belongs to the test's own process, so we are the program in front.
    const RecordingWindow ours;
    ASSERT_TRUE(frontIs(QCoreApplication::applicationPid()));
    EXPECT_EQ(running->frontmost()->name, "Velmora Desk");
    running->activatePrevious();
    EXPECT_TRUE(frontIs(first.processId()));
}

TEST(RunningApplications, OursGoesAwayInAWaylandSessionWhateverWasInFrontBefore) {
    WaylandRunningApplications running;
    const RecordingWindow ours;
    const auto areWeInFront = [&] {
        return running.frontmost().value_or(RunningApplication()).processId == QCoreApplication::applicationPid();
    };
    ASSERT_TRUE(waitUntil(areWeInFront));
    // No other program was started here, so there may be none to go back to. Ours has to leave the
    // front all the same.
    running.activatePrevious();
    EXPECT_TRUE(waitUntil([&] { return !areWeInFront(); }));
}

TEST(RunningApplications, OfAWaylandSessionAreKnownByTheirTitleAndOnceTheyAnswer) {
    install("fine-letters", "Name=Fine Letters");
    install("fine-poems", "Name=Fine Poems");
    WaylandRunningApplications running;
    const auto isInFront = [&](const QString &identifier) {
        return running.frontmost().value_or(RunningApplication()).identifier == identifier;
    };
    // Both programs give the same name, fine-suite, so what follows the dash in the title has to
    // decide. The dash may be short or long.
    for (const auto &[title, entry] :
         {std::pair("To Ann - Fine Letters", "fine-letters"), {"Spring — Fine Poems", "fine-poems"}}) {
        WaylandProgram suite("fine-suite", title);
        EXPECT_TRUE(waitUntil([&] {
            suite.activate(); // until it is heard
            return isInFront(entry);
        }));
    }
    {
        // This one has no title and is known by its name. It sends no signal either, so it has to
        // be found by the state of its window when it joins the bus.
        const WaylandProgram late("fine-letters", "", true);
        EXPECT_TRUE(waitUntil([&] { return isInFront("fine-letters"); }));
    }
    WaylandProgram busy("fine-poems", "");
    busy.isBusy = true;
    // As long as the program answers with errors, the name of the running process has to do, which
    // is PlatformTests. The better one is found once it answers.
    EXPECT_TRUE(waitUntil([&] { return isInFront("PlatformTests"); }));
    busy.isBusy = false;
    EXPECT_TRUE(waitUntil([&] { return isInFront("fine-poems"); }));
    busy.isSilentNext = true;
    // News of another window is reason enough to look at the one in front again. That look meets
    // the silence, which must not spoil the later ones.
    busy.leaveOther();
    ASSERT_TRUE(waitUntil([&] { return !busy.isSilentNext; }));
    busy.role = 16; // a dialog
    busy.leaveOther();
    EXPECT_TRUE(waitUntil([&] { return running.frontmost().value_or(RunningApplication()).isInDialog; }))
        << "it was only busy for a while";
    // From now on the program still answers, but not for its window, which has sent no signal of
    // its end.
    busy.isWindowGone = true;
    busy.leaveOther();
    EXPECT_TRUE(waitUntil([&] { return !running.frontmost(); })) << "it has gone without a word";
}

TEST(RunningApplications, OfAWaylandSessionAreNotTheFramesOfX11Windows) {
    install("fine-letters", "Name=Fine Letters");
    WaylandRunningApplications running;
    // This program draws the frames of X11 windows in a GNOME session. Its title would lead to
    // Fine Letters, so it has to be left out by its name.
    WaylandProgram frames("mutter-x11-frames", "To Ann - Fine Letters");
    EXPECT_TRUE(waitUntil([&] {
        frames.activate(); // until it has been looked at several times
        return frames.timesLookedAt >= 4;
    }));
    EXPECT_FALSE(running.frontmost());
}

TEST(RunningApplications, OfAWaylandSessionAreNotInFrontWithAParagraphOrACell) {
    // 73 is the role of a paragraph and 56 that of a table cell. Such parts of a document can tell
    // that they are active too, but they are not windows.
    for (const uint role : {73, 56}) {
        WaylandRunningApplications running;
        WaylandProgram office("fine-suite", "");
        office.role = role;
        EXPECT_TRUE(waitUntil([&] {
            office.activate(); // until it has been looked at several times
            return office.timesLookedAt >= 4;
        }));
        EXPECT_FALSE(running.frontmost()) << role;
    }
}

TEST(RunningApplications, OfAWaylandSessionRunButAreNotInFrontWithTheirStartPicture) {
    WaylandRunningApplications running;
    WaylandProgram program("fine-pictures", "Starting");
    program.isStarting = true;
    EXPECT_TRUE(waitUntil([&] {
        program.activate(); // until it is heard
        // The accessible program lives in this process and so has its process id. Being listed
        // shows that it has been heard, and only then does a missing front mean anything.
        return running.all().value(0).processId == QCoreApplication::applicationPid();
    }));
    EXPECT_FALSE(running.frontmost());
}

TEST(RunningApplications, OfAWaylandSessionTellOfADialogAndWhetherItNeedsAnAnswer) {
    constexpr uint frame = 23, dialog = 16, modal = 1 << 16;
    // An ordinary window is no dialog. One that isn't modal can be passed over, so isInDialog is
    // true and there is no question. A modal one needs an answer: isInDialog is false, and its
    // title becomes the question.
    for (const auto &[role, states, isPassing, question] :
         {std::tuple(frame, 0u, false, ""), {dialog, 0u, true, ""}, {dialog, modal, false, "Tip of the day"}}) {
        WaylandRunningApplications running;
        WaylandProgram program("fine-tips", "Tip of the day");
        program.role = role;
        program.states = states;
        // It is kept outside the lambda, so that what is compared below is the very result that
        // ended the waiting.
        std::optional<RunningApplication> front;
        EXPECT_TRUE(waitUntil([&] {
            program.activate(); // until it is heard
            front = running.frontmost();
            return front && front->processId == QCoreApplication::applicationPid();
        }));
        EXPECT_EQ(front && front->isInDialog, isPassing);
        EXPECT_EQ(front.value_or(RunningApplication()).question, question);
    }
}

TEST(RunningApplications, OfAWaylandSessionAreToldByKWin) {
    install("org.example.sum", "Name=Fine Sum\nCategories=Calculator;");
    install("fine-suite", "Name=Fine Suite\nExec=true");
    install("fine-writing", "Name=Fine Writing\nExec=true --write");
    install("org.example.Shell", "Name=Fine Shell");
    // This process offers the service, so a window with its process id can be traced to the entry
    // of that name.
    QDBusConnection::sessionBus().registerService("org.example.Shell");
    qputenv("XDG_CURRENT_DESKTOP", "KDE");
    {
        KWin kwin;
        // KWin stays for both rounds, so the second one meets what the first has left loaded and
        // has to replace it.
        for (int start = 0; start < 2; ++start) {
            WaylandRunningApplications running;
            const auto becomes = [&](const QString &name) {
                return waitUntil([&] { return running.frontmost().value_or(RunningApplication()).name == name; });
            };
            ASSERT_TRUE(waitUntil([&] { return !kwin.running.isEmpty(); }));
            settle();
            EXPECT_EQ(kwin.running.count("velmora-desk-front"), 1) << "not also the script of an earlier start";
            // The values are the process id, the name of the desktop entry, the class of the
            // window, its title and, where given, its number in KWin.
            kwin.show({"1", "org.example.sum", "sum", "Sum"});
            EXPECT_TRUE(becomes("Fine Sum"));
            EXPECT_TRUE(running.frontmost()->isCalculator());
            kwin.show({QString::number(getpid()), "fine-shell-server", "", "Shell"});
            EXPECT_TRUE(becomes("Fine Shell")) << "by the service that it offers";
            // The suite has an entry of its own, but the end of the title names a program more
            // closely and has to win.
            kwin.show({"1", "fine-suite", "suite", "To Ann - Fine Writing"});
            EXPECT_TRUE(becomes("Fine Writing"));
            const quint32 window = running.frontmost()->ownWindow;
            // Only the number of the window is new. Two windows with the same title must still be
            // told apart.
            kwin.show({"1", "fine-suite", "suite", "To Ann - Fine Writing", "{2}"});
            EXPECT_TRUE(waitUntil([&] { return running.frontmost()->ownWindow != window; }));
            const QString dialog = "{pid: 1, desktopFileName: 'fine-suite', resourceClass: 'suite', caption: 'Tip of "
                                   "the Day', internalId: '{2}', transientFor: {caption: 'To Ann - Fine Writing <2>'}}";
            // For a dialog, the script tells the title of the window to which it belongs, without
            // the "<2>" that KWin adds to equal titles. The number remains that of the dialog
            // itself.
            EXPECT_EQ(kwin.ask(dialog, "told"), "1,fine-suite,suite,To Ann - Fine Writing,{2}");
            // With a dialog in front, activating has to load a second script, which ask() then
            // runs because it came last.
            running.activate(*running.frontmost());
            ASSERT_TRUE(waitUntil([&] { return kwin.running.last() == "velmora-desk-leave-dialog"; }));
            // The script has put the dialog's parent into activeWindow, which is how KWin is made
            // to bring a window to the front.
            EXPECT_EQ(kwin.ask(dialog, "workspace.activeWindow.caption"), "To Ann - Fine Writing <2>");
            kwin.show({});
            EXPECT_TRUE(becomes(""));
        }
    }
    qunsetenv("XDG_CURRENT_DESKTOP");
    QDBusConnection::sessionBus().unregisterService("org.example.Shell");
}

TEST(RunningApplications, AreKnownByTheClassThatTheirWindowGetsLate) {
    install("org.example.Letters", "Name=Fine Letters\nStartupWMClass=office-letters");
    const auto running = RunningApplications::create();
    const auto frontIs = [&](const QString &name) {
        return waitUntil([&] { return running->frontmost().value_or(RunningApplication()).name == name; });
    };
    const OtherProgram office("office");
    ASSERT_TRUE(frontIs("office"));
    const X11Connection x11;
    // The property holds two texts, each ended by a zero byte: 6 + 1 bytes for "office" and 14 + 1
    // for "office-letters" make 22. The length has to be given, or the array would end at the
    // first zero.
    const QByteArray late("office\0office-letters\0", 22);
    xcb_change_property(x11, XCB_PROP_MODE_REPLACE, x11.frontWindow(), XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, 8,
                        late.size(), late.constData());
    x11.sync();
    EXPECT_TRUE(frontIs("Fine Letters"));
}

TEST(RunningApplications, OfJavaAreKnownByThePlaceOfTheirFiles) {
    install("fine-maps", "Name=Fine Maps\nExec=true %F");
    QProcess java;
    // exec -a runs cat under the name of Java, in the same process, with the file as its argument.
    // The "-" makes cat wait for input that never comes, so the process stays.
    java.start("bash", {"-c", "exec -a /usr/bin/java cat - /usr/share/fine-maps/framework.jar"});
    ASSERT_TRUE(
        waitUntil([&] { return contentOf(QString("/proc/%1/cmdline").arg(java.processId())).contains("java\0"); }));
    const OtherProgram window("org-framework-Thread");
    ASSERT_TRUE(window.comesToTheFront());
    const X11Connection x11;
    const quint32 process = quint32(java.processId());
    // The window gets the process id of the false Java. Its class fits no entry, so the folder
    // fine-maps in the command line has to lead to the program.
    xcb_change_property(x11, XCB_PROP_MODE_REPLACE, x11.frontWindow(), x11.atom("_NET_WM_PID"), XCB_ATOM_CARDINAL, 32,
                        1, &process);
    x11.sync();
    // It is made only now, so it finds the window with its changed process id from the beginning.
    const auto running = RunningApplications::create();
    EXPECT_TRUE(waitUntil([&] { return running->frontmost().value_or(RunningApplication()).name == "Fine Maps"; }));
    java.kill();
    java.waitForFinished();
}

TEST(RunningApplications, HaveTheirDialogsWhateverTheseAreCalled) {
    install("org.example.Poems", "Name=Fine Poems\nStartupWMClass=poems");
    const OtherProgram poems("poems");
    ASSERT_TRUE(poems.comesToTheFront());
    const X11Connection x11;
    const xcb_window_t window = x11.frontWindow();
    const OtherProgram dialog("office");
    ASSERT_TRUE(dialog.comesToTheFront());
    // This makes the window of one process the dialog of another's, as where a program leaves its
    // dialogs to a helper.
    xcb_change_property(x11, XCB_PROP_MODE_REPLACE, x11.frontWindow(), XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW, 32,
                        1, &window);
    const xcb_atom_t modal = x11.atom("_NET_WM_STATE_MODAL");
    // The state is appended, since the window manager keeps other states in the same property and
    // these would be lost.
    xcb_change_property(x11, XCB_PROP_MODE_APPEND, x11.frontWindow(), x11.atom("_NET_WM_STATE"), XCB_ATOM_ATOM, 32, 1,
                        &modal);
    x11.sync();
    const auto running = RunningApplications::create();
    EXPECT_TRUE(waitUntil([&] {
        const auto front = running->frontmost();
        // The name comes from the owner of the dialog, but the process id and the question, which
        // is the title, are those of the dialog.
        return front && front->name == "Fine Poems" && front->processId == dialog.processId() &&
               front->question == "office";
    }));
    running->activate(*running->frontmost());
    // Activating leads out of the dialog to the window to which it belongs.
    EXPECT_TRUE(poems.comesToTheFront());
}

TEST(RunningApplications, ComeToTheFrontWithTheWindowThatWasUsedLast) {
    const auto running = RunningApplications::create();
    const auto frontIs = [&](const OtherProgram &program) {
        return waitUntil(
            [&] { return running->frontmost().value_or(RunningApplication()).processId == program.processId(); });
    };
    // Both have the same class, so the process id is what tells here which of the two windows is
    // in front.
    OtherProgram older("twin");
    ASSERT_TRUE(frontIs(older));
    OtherProgram newer("twin");
    ASSERT_TRUE(frontIs(newer));
    older.tell("activate");
    ASSERT_TRUE(frontIs(older));
    const X11Connection x11;
    const uint32_t below = XCB_STACK_MODE_BELOW; // as in a window manager that puts no window on top
    // The older window was used last but now lies below the newer one, so going by the order of
    // the stack would bring up the wrong one.
    xcb_configure_window(x11, x11.frontWindow(), XCB_CONFIG_WINDOW_STACK_MODE, &below);
    x11.sync();
    // Another program comes to the front, so that activating has something to change.
    const OtherProgram other("other");
    ASSERT_TRUE(frontIs(other));
    running->activate(running->all().first());
    EXPECT_TRUE(frontIs(older));
}

#include "RunningApplicationsTest.moc"

TEST(RunningApplicationTest, DoesNotRestWhileItGetsNoTurnOnABusyComputer) {
    // Both programs are bound to one processor, the one on which the test runs at this moment, so
    // they have to share it.
    const QStringList alone = {"-c", QString::number(sched_getcpu())}, work = {"sh", "-c", "while :; do :; done"};
    QProcess other, starved;
    other.start("taskset", alone + work);
    // The lowest priority leaves this one hardly a turn beside the other. taskset and nice each
    // replace themselves with the command they are given, so the process id is that of the loop.
    starved.start("taskset", alone + QStringList{"nice", "-n", "19"} + work);
    ASSERT_TRUE(other.waitForStarted() && starved.waitForStarted());
    const RunningApplication program{.processId = starved.processId()};
    std::this_thread::sleep_for(200ms); // by then both work
    const auto before = program.processorTime();
    std::this_thread::sleep_for(1s);
    // It has used little processor time in this second, which looks like rest. But it was ready to
    // work and only waited for its turn, so the answer has to be false.
    EXPECT_EQ(program.hasRested(before, 1s), false);
    for (QProcess *process : {&other, &starved}) {
        // The loops never end by themselves and would slow down whatever runs after this.
        process->kill();
        process->waitForFinished();
    }
}
