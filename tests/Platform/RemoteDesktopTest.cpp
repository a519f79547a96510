/*
 * Drives RemoteDesktop and InputEvents against a test portal and compares what arrives there as
 * text, such as "key+28" for a key that goes down. A test begins with start() or startAllowed(),
 * acts through input and reads the result with take(). The portal answers on the test's own
 * thread, so a test has to wait with settle() or waitUntil(), which let it answer, and must not
 * block. Most waits run on a TestClock and cost no real time; the last test gives its input a real
 * clock instead.
 */
#include "Platform/Input/RemoteDesktop.h"
#include "Base/KeyCodes.h"
#include "Base/MainQueue.h"
#include "Base/SystemClock.h"
#include "Platform/Input/IdleTime.h"
#include "Platform/Input/InputEvents.h"
#include "Platform/Input/WaylandInputEvents.h"
#include "Platform/Input/X11Clipboard.h"
#include "Platform/Programs/GLibMemory.h"
#include "support/CapturedLog.h"
#include "support/OtherProgram.h"
#include "support/TestClock.h"
#include "support/TestCompositor.h"
#include "support/TestDesktopActions.h"
#include "support/TestFiles.h"
#include "support/TestRemoteDesktop.h"
#include "support/TestRunningApplications.h"
#include "support/TestTextFocus.h"

#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QProcess>
#include <QTemporaryDir>

#include <unistd.h>

// The order of the fields matters: C++ destroys them from the last to the first, so input goes
// before remote, to which it was given a pointer, and both go before the clock, the queues and the
// portal.
class RemoteDesktopTest : public testing::Test {
protected:
    // The window manager goes on naming the last window of other tests when that is gone.
    void SetUp() override {
        const X11Connection x11;
        xcb_delete_property(x11, x11.root(), x11.atom("_NET_ACTIVE_WINDOW"));
    }

    // Does what the program does when it starts.
    void start() {
        settle(); // whoever ends waits for the portal, which answers on this thread
        // The assignment to remote destroys the RemoteDesktop of the start before, to which the
        // old input was given a pointer, so input has to go first.
        input.reset();
        // The path stays the same for each start within a test, so a later start finds what an
        // earlier one has kept there. Another test has another folder.
        remote = std::make_unique<RemoteDesktop>(folder.filePath("permission"), screen, clock, main);
        input = InputEvents::create(actions, running, focus, clock, main, worker, remote.get());
        settle();
    }
    // A failed assertion leaves only this function, so the test itself goes on, though it counts
    // as failed.
    void startAllowed() {
        start();
        remote->ask();
        ASSERT_TRUE(waitUntil([&] { return remote->isAllowed(); }));
    }
    // Waits until input arrives.
    bool opens() {
        // Each round sends a small move, since one sent before the session is open may come to
        // nothing. The check also takes away what has arrived, so it doesn't turn up in the next
        // take().
        return waitUntil([this] {
            input->movePointerBy({1, 1});
            return !take().isEmpty();
        });
    }
    // Waits until all input has arrived, and returns it.
    QString take() {
        settle();
        return portal.take();
    }

    CapturedLog log;
    TestRemoteDesktop portal;
    QTemporaryDir folder;
    SleepAndLock screen;
    TestClock clock;
    MainQueue main;
    TestDesktopActions actions;
    TestRunningApplications running;
    TestTextFocus focus;
    SerialQueue worker{"worker"};
    std::unique_ptr<RemoteDesktop> remote;
    std::unique_ptr<InputEvents> input;
};

// The permission outlasts both the end of a session and a new start: three sessions are opened
// here, but the question is counted once.
TEST_F(RemoteDesktopTest, AsksOnlyWhenThePersonWantsItAndThenOnce) {
    start();
    EXPECT_FALSE(remote->isAllowed());
    EXPECT_EQ(portal.questions, 0);
    remote->ask();
    EXPECT_TRUE(waitUntil([&] { return remote->isAllowed(); }));
    for (int starts = 0; starts < 2; ++starts) { // each answer brings a new token
        portal.endSession();
        start();
        EXPECT_TRUE(opens());
    }
    EXPECT_EQ(portal.questions, 1);
}

TEST_F(RemoteDesktopTest, RespectsARefusal) {
    portal.allows = false;
    start();
    remote->ask();
    // The count is awaited and not isAllowed(), which is false before the question as well as
    // after a refusal.
    EXPECT_TRUE(waitUntil([&] { return portal.questions == 1; }));
    input->postButton(MouseButton::Left, true);
    EXPECT_EQ(take(), "");
    EXPECT_FALSE(remote->isAllowed());
    // A refusal is remembered too: another start must leave the count at 1.
    start();
    EXPECT_EQ(portal.questions, 1);
}

TEST_F(RemoteDesktopTest, AsksAPortalThatHasNotAnsweredOnceMore) {
    startAllowed();
    portal.endSession();
    portal.unanswered = 1;
    start();
    EXPECT_TRUE(waitUntil([&] { return portal.unanswered == 0; }));
    // After 10 s nothing is allowed yet. With the next 10 s, 20 in all, the portal is asked again
    // and input arrives. The person isn't bothered by this, so questions stays at 1.
    clock.advance(10s);
    EXPECT_FALSE(remote->isAllowed());
    clock.advance(10s);
    EXPECT_TRUE(opens());
    EXPECT_TRUE(remote->isAllowed());
    EXPECT_EQ(portal.questions, 1);
}

// A session may end because of a lock, of which the news comes later, or because the person has
// ended it. In the first half the lock is told of after the end, and the permission stays. In the
// second half no such news comes, and after some seconds the permission is gone.
TEST_F(RemoteDesktopTest, ComesBackAfterALockButNotWhenThePersonHasEndedIt) {
    startAllowed();
    input->postKey(KeyCodes::Return, true);
    EXPECT_EQ(take(), "key+28");
    portal.endSession();
    settle();
    screen.setLocked(true); // the news of the lock comes later
    clock.advance(5s);
    // Without a session the release can't be sent. It is made up for once the screen is unlocked
    // and a session is open again.
    input->postKey(KeyCodes::Return, false);
    EXPECT_EQ(take(), "");
    EXPECT_TRUE(remote->isAllowed());
    screen.setLocked(false);
    EXPECT_TRUE(waitUntil([&] { return take() == "key-28"; })) << "nothing stays down";
    EXPECT_EQ(portal.questions, 1);

    portal.endSession();
    EXPECT_TRUE(waitUntil([&] {
        for (const bool down : {true, false}) // a task goes on typing
            input->postKey(KeyCodes::Return, down);
        clock.advance(1s);
        return !remote->isAllowed();
    }));
    // Now that the permission is gone, neither a later lock and unlocking nor a new start may open
    // a session.
    for (const bool locked : {true, false})
        screen.setLocked(locked);
    start();
    EXPECT_FALSE(portal.isOpen());
}

TEST_F(RemoteDesktopTest, ComesBackAfterAScreenThatWasOnlyDark) {
    startAllowed();
    portal.endSession();
    portal.setScreenDark(true);
    settle();
    clock.advance(5s);
    // The lock comes and goes while the screen is still dark, so its end alone is not yet the
    // moment at which a session can be had.
    for (const bool locked : {true, false}) // as where the lock is delayed
        screen.setLocked(locked);
    settle();
    EXPECT_TRUE(remote->isAllowed());
    EXPECT_FALSE(portal.isOpen()) << "the desktop hands out nothing yet";
    portal.setScreenDark(false);
    EXPECT_TRUE(opens());
    EXPECT_EQ(portal.questions, 1);
}

TEST_F(RemoteDesktopTest, BeginsAnewWhenTheDesktopsPartOfThePortalHasCrashed) {
    startAllowed();
    // No start() or ask() follows, so the same RemoteDesktop has to get itself a new session.
    portal.crash();
    EXPECT_TRUE(opens());
}

TEST_F(RemoteDesktopTest, AsksAnewWhenTheScreenWasLockedOverAnOpenQuestion) {
    start();
    portal.hesitates = true;
    remote->ask();
    ASSERT_TRUE(waitUntil([&] { return !portal.openQuestion.isEmpty(); }));
    // This is turned off before the lock, so that the question that is asked anew gets its answer.
    portal.hesitates = false;
    for (const bool locked : {true, false})
        screen.setLocked(locked);
    EXPECT_TRUE(waitUntil([&] { return remote->isAllowed(); }));
    // The old question has to be closed as well, and not stay open beside the new one.
    EXPECT_EQ(portal.openQuestion, "");
    settle();
}

TEST_F(RemoteDesktopTest, SendsEachEventWhenTheOneBeforeHasArrived) {
    startAllowed();
    input->movePointerBy({30, -4});
    EXPECT_EQ(take(), "move 30,-4");
    // Only the first look at the running applications takes 150 ms: std::exchange() clears isBusy,
    // which is why the lambda is mutable. The events posted during the delay must still arrive in
    // their order.
    running.whenAsked = [isBusy = true]() mutable { // as on a slow computer
        if (std::exchange(isBusy, false))
            std::this_thread::sleep_for(150ms);
    };
    input->postKey(KeyCodes::Command, true);
    input->postKey(*KeyCodes::of('C'), true);
    input->postKey(*KeyCodes::of('C'), false);
    input->postKey(KeyCodes::Command, false);
    input->postButton(MouseButton::Left, true);
    input->movePointerBy({1, 2});
    input->postButton(MouseButton::Left, false);
    input->postScroll({.vertical = 3, .horizontal = -1});
    // Command arrives as 29, the left Control key of Linux, and C as 46. A scroll arrives with its
    // horizontal part first and both signs turned: vertical 3 and horizontal -1 become "1,-3".
    EXPECT_EQ(take(), "key+29 key+46 key-46 key-29 button+272 move 1,2 button-272 scroll 1,-3");

    input->postButton(MouseButton::Right, true);
    input->postKey(KeyCodes::Space, true);
    // The two presses are taken away here, so that the releases are seen alone.
    take();
    worker.post([&] { input->releaseAll(); }); // the portal answers on this thread
    // Whatever is still down comes up, the right button (273) before the space bar (57).
    EXPECT_EQ(take(), "button-273 key-57");
}

TEST_F(RemoteDesktopTest, ChangesNoModifierWhileIBusHasAKey) {
    OtherProgram ibus("IBus");
    ibus.tell("be the input method");
    ibus.text(); // by then it is
    startAllowed();
    const auto copy = [&] {
        for (const quint16 key : {quint16(KeyCodes::Command), *KeyCodes::of('C')})
            input->postKey(key, true);
        for (const quint16 key : {*KeyCodes::of('C'), quint16(KeyCodes::Command)})
            input->postKey(key, false);
        return take();
    };
    const QString all = "key+29 key+46 key-46 key-29";
    // A stopped IBus can't finish with a key that it has been given, which makes the wait for it
    // last as long as the test wants.
    const auto stop = [&] {
        ibus.setStopped(true);
        EXPECT_TRUE(waitUntil([&] { return ibus.isStopped(); }));
        clock.holdsPauses = true;
    };
    stop();
    EXPECT_EQ(copy(), all) << "a newer GNOME keeps them apart";
    ibus.setStopped(false);
    clock.holdsPauses = false;

    // The version is changed before start(), so that the new RemoteDesktop and InputEvents find
    // it.
    portal.gnome = "43.9";
    start();
    ASSERT_TRUE(opens());
    EXPECT_EQ(copy(), all);
    stop();
    // The final "key-29" is held back: C has gone down and up, but Control stays down as long as
    // IBus has the key.
    EXPECT_EQ(copy(), "key+29 key+46 key-46");
    input->movePointerBy({1, 2});
    EXPECT_EQ(take(), "move 1,2") << "the pointer doesn't wait";
    ibus.setStopped(false);
    // The pauses are still held, so the clock has to be moved for the waiting release to go on
    // once IBus runs again.
    EXPECT_TRUE(waitUntil([&] {
        clock.advance(1ms);
        return take() == "key-29";
    }));
}

TEST_F(RemoteDesktopTest, PressesTheKeysOfTheLayoutInUseOfWhichTheDisplayHasNotHeard) {
    QProcess::execute("setxkbmap", {"us,fr"});
    startAllowed();
    // Selects all with the key that writes an A in the layout in use: 30 in the American layout
    // and 16 in the French one, where A and Q have changed places.
    const auto selectAll = [&] {
        input->postKey(*KeyCodes::of('A'), true, Modifier::Command);
        std::this_thread::sleep_for(20ms); // by then KDE is asked, which answers on this thread
        input->postKey(*KeyCodes::of('A'), false, Modifier::Command);
        return take();
    };
    const QString english = "key+29 key+30 key-30 key-29", french = "key+29 key+16 key-16 key-29";
    const FromGLib<GSettings> gnome(g_settings_new("org.gnome.desktop.input-sources"));
    const auto set = [&](const char *key, const char *sources) {
        g_settings_set_value(gnome.get(), key, g_variant_new_parsed(sources));
        g_settings_sync();
    };
    set("sources", "[('xkb', 'us'), ('ibus', 'libpinyin'), ('xkb', 'fr')]");
    // Nothing has been set as used last, so the first of the sources counts, which is us.
    EXPECT_EQ(selectAll(), english);
    set("mru-sources", "[('xkb', 'de'), ('xkb', 'fr'), ('xkb', 'us')]"); // the first one has been removed
    // The list of those used last begins with de, which is not among the sources and is passed
    // over. The next one is fr, so 16 is pressed.
    EXPECT_EQ(selectAll(), french);
    // An IBus engine names its layout in the file of its component. The second engine has another
    // layout, so the right one has to be found by its name.
    writeFile(qEnvironmentVariable("XDG_DATA_HOME") + "/ibus/component/korean.xml",
              "<engine><name>korean</name><layout>us</layout></engine>"
              "<engine><name>other</name><layout>fr</layout></engine>");
    set("sources", "[('ibus', 'korean'), ('xkb', 'fr')]");
    // Though korean is now the first source, the list of those used last still leads to fr.
    EXPECT_EQ(selectAll(), french);
    set("mru-sources", "[('ibus', 'korean'), ('xkb', 'fr')]");
    // Now korean was used last, and its component says us.
    EXPECT_EQ(selectAll(), english);
    // The settings don't belong to the fixture, so they are put back for the tests that follow.
    for (const char *key : {"sources", "mru-sources"})
        g_settings_reset(gnome.get(), key);

    qputenv("XDG_CURRENT_DESKTOP", "KDE");
    // Under KDE the portal's number picks from the layouts of the display, "us,fr": 0 is the first
    // and 1 the second.
    for (portal.layout = 0; portal.layout < 2; ++portal.layout)
        EXPECT_EQ(selectAll(), portal.layout == 0 ? english : french);
    qunsetenv("XDG_CURRENT_DESKTOP");
    QProcess::execute("setxkbmap", {"us"});
}

TEST(WaylandInputEvents, SeesCapsLockByTheLampsOfTheKeyboards) {
    // A lit Num Lock must not count. Once a second keyboard is written below, one lit Caps Lock is
    // enough, although that of input3 stays dark.
    const TestFiles lamps = {{"input3::capslock/brightness", "0\n"}, {"input3::numlock/brightness", "1\n"}};
    EXPECT_FALSE(isCapsLockLit(lamps.path()));
    lamps.write("input7::capslock/brightness", "1\n");
    EXPECT_TRUE(isCapsLockLit(lamps.path()));
}

TEST_F(RemoteDesktopTest, TypesOnlyWhatEveryLayoutWritesTheSameWayAndPastesTheRest) {
    // This plays the program into which the text is pasted. Its xclip asks this very process for
    // the clipboard, so it is awaited with waitUntil(), which keeps events going; a blocking wait
    // would leave the request unanswered.
    portal.fetch = [] {
        QProcess program;
        program.start("xclip", {"-out", "-selection", "clipboard"});
        EXPECT_TRUE(waitUntil([&] { return program.state() == QProcess::NotRunning; }));
        return QString::fromUtf8(program.readAll());
    };
    startAllowed();
    input->typeText("aB");
    // Both letters are typed: a is key 30, and B is key 48 with Shift (42) held around it.
    EXPECT_EQ(take(), "key+30 key-30 key+42 key+48 key-48 key-42");
    // There are three forms, so giving back the plain text alone would not be enough.
    const Copied copied = {
        {"text/plain", "copied by the person"}, {"text/html", "<b>copied</b>"}, {"image/png", "PNG"}};
    // The clipboard takes ownership in setMimeData(), so nothing here deletes this.
    const auto copy = new QMimeData;
    for (const QString &form : copied.keys())
        copy->setData(form, copied[form]);
    QGuiApplication::clipboard()->setMimeData(copy);
    // Tells whether the text was pasted with these keys and all the person's forms are back
    // afterwards. They come back with a delay, hence the second on the clock.
    const auto isPasted = [&](const QString &text, const char *keys = "key+29 key+47 key-47 key-29") {
        input->typeText(text);
        const bool arrives = take() == keys && portal.pasted == text;
        clock.advance(1s);
        settle();
        const QMimeData *back = QGuiApplication::clipboard()->mimeData();
        return arrives && std::ranges::all_of(copied.keys(),
                                              [&](const QString &form) { return back->data(form) == copied[form]; });
    };
    EXPECT_TRUE(isPasted("Привет"));
    QProcess::execute("setxkbmap", {"us,de"});
    // Y and Z change places between the American and the German layout, so with both in use these
    // letters are pasted although each has a key.
    EXPECT_TRUE(isPasted("zy"));
    QProcess::execute("setxkbmap", {"ru"});
    // No key of the Russian layout writes a v, so Shift and Insert (42 and 110) paste instead of
    // Control and V.
    EXPECT_TRUE(isPasted("v", "key+42 key+110 key-110 key-42"));
    QProcess::execute("setxkbmap", {"us"});
}

TEST_F(RemoteDesktopTest, GivesBackWhateverWasCopiedOrLeavesItAlone) {
    TestCompositor compositor;
    portal.fetch = [&] { return QString::fromUtf8(compositor.fetch("text/plain")); };
    startAllowed();
    const Copied picture = {{"image/png", "PNG"}, {"text/html", "<img>"}, {secrecyHint, "secret"}};
    compositor.copy(picture);
    // The lambda stays in a field that outlives the body of this test, so it shares the flag
    // instead of referring to a local one.
    const auto isHeard = std::make_shared<std::atomic<bool>>(false);
    running.whenAsked = [isHeard] { *isHeard = true; };
    compositor.select("selected"); // which is heard behind it
    // A look at the running applications is the sign that the selection has been heard, and with
    // it the copy made before.
    EXPECT_TRUE(waitUntil([&] { return isHeard->load(); }));
    for (const char *letter : {"Ж", "ж"}) {
        input->typeText(letter);
        EXPECT_EQ(take(), "key+29 key+47 key-47 key-29");
        EXPECT_EQ(portal.pasted, letter);
        EXPECT_TRUE(waitUntil([&] {
            clock.advance(1s); // the fetching may have been noticed late
            return std::ranges::all_of(
                picture.keys(), [&](const auto &form) { return compositor.fetch(form.toUtf8()) == picture[form]; });
        }));
        // The picture had no plain text, so the letter must not stay behind beside its forms.
        EXPECT_EQ(compositor.fetch("text/plain"), "");
    }
    bool isCopied;
    // The first fetch of a round copies something new, as the person might while a text is being
    // pasted. Each round below sets isCopied to false before it types.
    portal.fetch = [&] {
        if (!std::exchange(isCopied, true))
            compositor.copy(copiedText("copied meanwhile"));
        return QString::fromUtf8(compositor.fetch("text/plain"));
    };
    EXPECT_TRUE(waitUntil([&] { // it may be heard too late
        isCopied = false;
        for (const char *letter : {"Ж", "ж"}) {
            input->typeText(letter);
            take();
        }
        // By now the earlier copy would have been given back, but the newer one has to be left
        // there.
        clock.advance(1s);
        return compositor.fetch("text/plain") == "copied meanwhile";
    }));
    // What can't be given back must not be replaced: nothing is pasted, and the log tells how many
    // characters were left out.
    EXPECT_TRUE(waitUntil([&] {
        compositor.copy(picture, true); // which is heard soon
        input->typeText("Ж");
        return take().isEmpty();
    })) << "it can't be given back";
    EXPECT_TRUE(log.take().constLast().contains("1 characters are not typed"));
}

TEST_F(RemoteDesktopTest, LeavesALetterThereForASlowProgram) {
    TestCompositor compositor;
    startAllowed();
    compositor.copy(copiedText("copied"));
    portal.fetch = [] { return QString(); };
    EXPECT_TRUE(waitUntil([&] { // what was copied is heard soon
        input->typeText("Ж");
        take();
        // Nobody has fetched the letter so far, so after 4 s it has to be there still. The fetch
        // in the next line is the first one, and it lets the old copy return.
        clock.advance(4s);
        return compositor.fetch("text/plain") == "Ж";
    }));
    const auto isGivenBack = [&] { return compositor.fetch(givenBackHint) == "1"; };
    EXPECT_TRUE(waitUntil([&] {
        clock.advance(1s);
        return isGivenBack();
    })) << "it has been fetched";

    running.set({{.processId = 7}, {.processId = 8}}, 0);
    // When another application comes to the front, 500 ms are enough to give the copy back. With
    // the same one in front it takes longer, and 5 s suffice.
    const struct {
        int front;
        Clock::Duration later;
    } cases[] = {{1, 500ms}, {0, 5s}}; // the person goes elsewhere, or nobody takes it
    for (const auto &[front, later] : cases) {
        running.front = 0;
        input->typeText("Ж");
        take();
        // The new text has to be on the clipboard first, or the copy given back before would pass
        // for this one.
        EXPECT_TRUE(waitUntil([&] { return !isGivenBack(); }));
        running.front = front;
        clock.advance(later);
        EXPECT_TRUE(waitUntil(isGivenBack));
    }
}

TEST_F(RemoteDesktopTest, CopiesInATerminalWhatWasSelectedThere) {
    TestCompositor compositor;
    startAllowed();
    const RunningApplication terminal{.categories = {"TerminalEmulator"}, .processId = 7}, other{.processId = 8};
    // In a terminal Control and C would interrupt the program, so no key is sent and the selected
    // text is put on the clipboard instead.
    const auto copy = [&] {
        for (const bool isDown : {true, false})
            input->postKey(*KeyCodes::of('C'), isDown, Modifier::Command);
        EXPECT_EQ(take(), "");
        return compositor.fetch("text/plain");
    };
    running.set({terminal, other}, 0);
    compositor.select("selected");
    EXPECT_TRUE(waitUntil([&] { return copy() == "selected"; }));
    // What is selected while another application is in front must not be taken for the terminal's
    // own selection.
    running.front = 1;
    compositor.select("selected elsewhere");
    compositor.fetch("text/plain"); // it is answered when that has been heard
    running.front = 0;
    EXPECT_EQ(copy(), "selected");
}

TEST_F(RemoteDesktopTest, KnowsWhenNobodyHasFetchedTheText) {
    TestCompositor compositor;
    startAllowed();
    input->paste("text");
    portal.fetch = [] { return QString(); }; // as on a page without a text field
    take();
    EXPECT_FALSE(input->hasFetchedText());
    // The text is also offered under UTF8_STRING, its name in X11. This fetch plays the late
    // program and is what makes hasFetchedText() true below.
    EXPECT_EQ(compositor.fetch("UTF8_STRING"), "text") << "it stays there";
    EXPECT_TRUE(waitUntil([&] { return input->hasFetchedText(); })) << "late, but it has";
}

TEST_F(RemoteDesktopTest, PastesNothingWhereSomebodyHasJustBegunToWrite) {
    startAllowed();
    const auto idleTime = IdleTime::create();
    for (const bool isTouched : {false, true}) {
        ASSERT_TRUE(waitUntil([&] { return idleTime->get() >= 1s; }));
        // A key that the person presses between beginDraft() and paste() makes the draft late, and
        // then nothing is sent.
        const auto draft = input->beginDraft();
        if (isTouched)
            QProcess::execute("xdotool", {"key", "shift"});
        draft->paste("text");
        EXPECT_EQ(take(), isTouched ? "" : "key+42 key+110 key-110 key-42")
            << "with Control, an \"a\" of theirs would select all";
        EXPECT_EQ(draft->isLate(), isTouched);
    }
}

TEST_F(RemoteDesktopTest, PastesIntoTheEmptySearchOfTheOverview) {
    startAllowed();
    portal.isOverviewOpen = true;
    input->beginDraft()->paste("text");
    EXPECT_EQ(take(), "key+29 key+47 key-47 key-29") << "it heeds only keys with a letter";
}

TEST_F(RemoteDesktopTest, TellsTheWindowsOfAProgramApart) {
    start();
    const auto show = [&](quint32 window) {
        // The parent process surely runs and is not this one. Only the number of the window
        // differs between the calls.
        running.set({{.processId = getppid(), .ownWindow = window}}, 0);
        return input->frontWindow();
    };
    const quint64 first = show(1);
    EXPECT_NE(show(2), first);
    EXPECT_TRUE(input->hasWindow(first));
    // The number belongs to the window and not to the change, so the first window gets its old one
    // again.
    EXPECT_EQ(show(1), first);
}

TEST_F(RemoteDesktopTest, WatchesTheWorkOfAProgramThatCannotBeAskedHowFarItIs) {
    startAllowed();
    running.set({{.processId = getppid()}}, 0); // which is at rest
    Keyboard &task = input->forOthers(TypedBy::Task);
    const Clock::Duration start = clock.elapsed();
    task.awaitRest();
    settle();
    // Even a program at rest is watched for 300 ms or more before it is believed, but not for a
    // whole second.
    EXPECT_GE(clock.elapsed() - start, 300ms);
    EXPECT_LT(clock.elapsed() - start, 1s);
}

TEST_F(RemoteDesktopTest, TakesATextAsFetchedOnlyWhenAProgramHasReadItAndNotTheCompositorForItself) {
    portal.fetch = [] { return QString(); }; // the program is busy
    startAllowed();
    // Two connections play two readers of the clipboard: the compositor, which is known by its
    // window in _NET_SUPPORTING_WM_CHECK, and any other program.
    const X11Connection compositor, other;
    const auto tell = [&](const QByteArray &property, quint32 window) {
        xcb_change_property(compositor, XCB_PROP_MODE_REPLACE, compositor.root(), compositor.atom(property),
                            XCB_ATOM_WINDOW, 32, 1, &window);
        compositor.sync();
    };
    const auto read = [](const X11Connection &reader, const char *form) {
        xcb_convert_selection(reader, reader.createHiddenWindow(), reader.atom("CLIPBOARD"), reader.atom(form),
                              reader.atom("TEXT"), XCB_CURRENT_TIME);
        reader.flush();
    };
    const QByteArray manager = "_NET_SUPPORTING_WM_CHECK";
    // The root window is shared with the other tests, so its value is kept and written back at the
    // end.
    const QList<quint32> before = compositor.numbers(compositor.root(), manager);
    tell(manager, compositor.createHiddenWindow());
    tell("_NET_ACTIVE_WINDOW", XCB_NONE);
    qputenv("WAYLAND_DISPLAY", "wayland-0");
    SystemClock realTime;
    input = InputEvents::create(actions, running, focus, realTime, main, worker, remote.get());
    const auto beBusy = [&] { waitUntil([&, end = realTime.elapsed() + 300ms] { return realTime.elapsed() > end; }); };
    const auto offers = [](const char *text) {
        return waitUntil([&] { return QGuiApplication::clipboard()->text() == text; });
    };
    QString keys;
    // portal.take() takes away what it returns, so the keys are collected, and a key counts even
    // if it came with an earlier look.
    const auto isPressed = [&](const char *key) { return (keys += portal.take()).contains(key); };
    input->paste("text");
    input->postKey(KeyCodes::Return, true);
    ASSERT_TRUE(offers("text"));
    read(other, "UTF8_STRING");
    // TARGETS asks for the list of forms only, so it is no reading of the text. Neither is what
    // other has read the sign that is awaited.
    read(compositor, "TARGETS");
    beBusy();
    EXPECT_FALSE(isPressed("key+47")) << "the compositor has not told it yet";
    // The compositor's first reading is for itself: it lets the paste keys go out, but the text
    // doesn't count as fetched. Its second reading, further down, is for the program.
    read(compositor, "UTF8_STRING");
    EXPECT_TRUE(waitUntil([&] { return isPressed("key+47"); }));
    beBusy();
    EXPECT_FALSE(input->hasFetchedText());
    read(compositor, "UTF8_STRING");
    const Clock::Duration start = realTime.elapsed();
    // Return was posted right after the text and is held back until that has been fetched and some
    // more time has passed.
    EXPECT_TRUE(waitUntil([&] { return isPressed("key+28"); }));
    EXPECT_GT(realTime.elapsed() - start, 300ms) << "a busy program also needs time to put the text in its place";
    EXPECT_TRUE(input->hasFetchedText());

    input->paste("next");
    ASSERT_TRUE(offers("next"));
    read(compositor, "TARGETS");
    beBusy();
    // Another program takes the clipboard before the text is pasted. The loss has to be noticed
    // first, and then the clipboard has to become ours again.
    xcb_set_selection_owner(other, other.createHiddenWindow(), other.atom("CLIPBOARD"), XCB_CURRENT_TIME);
    other.flush();
    for (const bool isOurs : {false, true})
        EXPECT_TRUE(waitUntil([&] { return QGuiApplication::clipboard()->ownsClipboard() == isOurs; })) << isOurs;
    // This input was given realTime, a local of this test, so it has to go before that does.
    input.reset();

    qunsetenv("WAYLAND_DISPLAY");
    // If the property was absent, the list is empty and value(0) is 0, which means no window.
    tell(manager, before.value(0));
}
