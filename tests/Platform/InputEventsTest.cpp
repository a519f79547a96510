/*
 * Drives InputEvents on a real X display and reads back what came of it: in a window of this
 * program, in helper processes, on the clipboard or in the display's own state of the keys. The
 * fixture owns the fakes, the clock and the queues, and `begin` builds an InputEvents on them,
 * with a special clock where a test needs time to stop, to fly or to be interrupted. Helper
 * programs get their behaviour through `tell`, and a call of `text` then makes sure that the order
 * has arrived before any key is sent. Layout, held keys and clipboard belong to the whole display,
 * so tests that change the layout set it back to "us" at their end.
 */
#include "Platform/Input/InputEvents.h"
#include "Base/Files.h"
#include "Base/KeyCodes.h"
#include "Base/MainQueue.h"
#include "Base/SerialQueue.h"
#include "Base/SystemClock.h"
#include "Platform/Input/X11Clipboard.h"
#include "Platform/Input/X11KeyMap.h"
#include "Platform/Windows/Clipboard.h"
#include "Platform/Windows/X11Selection.h"
#include "support/CapturedLog.h"
#include "support/OtherProgram.h"
#include "support/RecordingWindow.h"
#include "support/TestDesktopActions.h"
#include "support/TestFilePortal.h"
#include "support/TestRunningApplications.h"
#include "support/TestTextFocus.h"

#include <gmock/gmock.h>

#include <QClipboard>
#include <QDBusConnection>
#include <QGuiApplication>
#include <QProcess>
#include <QTemporaryDir>
#include <QTemporaryFile>

// Does something during its next pause.
struct InterruptedClock : SystemClock {
    // Runs in place of one pause, on the thread that pauses, so a test can place an event exactly
    // inside a wait.
    std::function<void()> meanwhile;
    void sleep(Duration duration) override {
        // The function is taken out before it is called. It therefore runs once, and pauses made
        // during it or after it are real ones.
        meanwhile ? std::exchange(meanwhile, {})() : SystemClock::sleep(duration);
    }
};

// For it no time passes, so what waits for a time to pass never goes on.
struct StoppedClock : SystemClock {
    // Two readings differ by nothing, so no time limit measured with this clock is ever reached.
    // Pauses still take real time, as `sleep` is inherited.
    Duration elapsed() const override { return 1h; }
};

// Gives other programs ten times as long, as the machine may be busy.
struct PatientClock : SystemClock {
    // Only the reading is slowed, not the pauses: a limit of 2 s on this clock is reached after 20
    // s.
    Duration elapsed() const override { return SystemClock::elapsed() / 10; }
};

// Its pauses take no time until it `isHurried` no more.
struct HurriedClock : TestClock {
    // Atomic, because the test clears it while another thread may be about to pause.
    std::atomic<bool> isHurried = true;
    void sleep(Duration duration) override {
        if (!isHurried)
            std::this_thread::sleep_for(duration);
        // The clock moves on in either case. Once it is hurried no more, a pause costs real time
        // as well, which gives other programs a chance to act.
        TestClock::sleep(duration);
    }
};

class InputEventsTest : public testing::Test {
protected:
    bool isDown(xkb_keysym_t symbol) {
        // Lets everything that is queued go through first. Where a program hangs and the queue may
        // be stuck, tests call `isDownNow` instead, which looks at once.
        settle();
        return isDownNow(symbol);
    }
    bool isDownNow(xkb_keysym_t symbol) {
        input->pointerPosition(); // the answer comes when the display has had all keys
        const X11Connection x11;
        // The key is looked up in the layout of this moment, so a symbol stands for the key that
        // has it now, whatever the layout was when the key was pressed.
        const xcb_keycode_t code = X11Layout(x11).keys.value(symbol).code;
        // The answer has one bit for each key code: code 54 is bit 6 of byte 6. `%` binds tighter
        // than `<<`, and that tighter than `&`, so no parentheses are needed.
        return x11.answer(xcb_query_keymap_reply, xcb_query_keymap(x11))->keys[code / 8] & 1 << code % 8;
    }
    static void setLayout(const QString &layout) { QProcess::execute("setxkbmap", {layout}); }

    void press(const std::vector<quint16> &keys) {
        for (const quint16 key : keys)
            input->postKey(key, true);
        // Released in reverse, as fingers do it: modifiers are listed first, so they go down
        // before the key and come up after it.
        for (auto key = keys.rbegin(); key != keys.rend(); ++key)
            input->postKey(*key, false);
    }

    // As a step of a task, which the next one follows when `then` is called.
    void pressForTask(quint16 key, Modifiers modifiers, const std::function<void()> &then = {}) {
        Keyboard &task = input->forOthers(TypedBy::Task);
        for (const bool down : {true, false})
            task.postKey(key, down, modifiers);
        bool isThrough = false;
        // `then` runs before the flag is set, so whatever it expects has been checked when
        // `pressForTask` returns. The wait also keeps the locals alive that this function refers
        // to.
        task.afterKeys([&] {
            if (then)
                then();
            isThrough = true;
        });
        EXPECT_TRUE(waitUntil([&] { return isThrough; }));
    }

    // More different characters than a keyboard has keys to spare.
    static QString manyForeign() {
        // The 60 characters from U+4E00 to U+4E3B. Typing them all means that keys must be given
        // new characters while earlier ones may still be unread.
        QString text;
        for (char16_t character = u'一'; character < u'一' + 60; ++character)
            text += character;
        return text;
    }

    // The clock is only referred to, so it must live longer than the result. Tests with a clock of
    // their own therefore replace or reset `input` before that clock goes out of scope. In `input
    // = begin(…)` the new one is made while the old one still exists.
    std::unique_ptr<InputEvents> begin(Clock &clock) {
        return InputEvents::create(desktop, running, focus, clock, main, worker);
    }

    RecordingWindow window;
    TestDesktopActions desktop;
    TestRunningApplications running;
    TestTextFocus focus;
    SystemClock clock;
    MainQueue main;
    SerialQueue worker{"worker"};
    // Declared last, so it is destroyed first, while the clock, the queues and the fakes that it
    // was given are still there.
    std::unique_ptr<InputEvents> input = begin(clock);
};

// Two other programs are there, and the editor is in front.
class BetweenProgramsTest : public InputEventsTest {
protected:
    // The members have started both programs by now. The check is made here because an ASSERT
    // can't be used in a constructor.
    void SetUp() override { ASSERT_TRUE(otherWindow && editor.comesToTheFront()); }

    const X11Connection x11;
    OtherProgram other{"other"};
    // The order of the members matters: the window in front is that of `other` only as long as the
    // editor hasn't started. If `other` doesn't come to the front, this stays XCB_NONE and SetUp
    // fails.
    const xcb_window_t otherWindow = other.comesToTheFront() ? x11.frontWindow() : XCB_NONE;
    OtherProgram editor{"editor"};
};

constexpr quint16 C = *KeyCodes::of('C'), F = *KeyCodes::of('F'), M = *KeyCodes::of('M'), Q = *KeyCodes::of('Q'),
                  Three = *KeyCodes::of('3');

TEST_F(InputEventsTest, PressesWhatAShortcutMeansHere) {
    // What is posted, what the window gets and what the desktop is asked for. A modifier goes out
    // only together with a key that needs it: Command alone sends nothing, and Command, Shift, C
    // arrives as "+Shift +Control +C", in an order that isn't that of the posting. Shortcuts that
    // the desktop carries out leave no key in the window at all.
    const struct {
        std::vector<quint16> keys;
        QString arrives;
        QStringList asked;
    } cases[] = {
        {{KeyCodes::Command, C}, "+Control +C -C -Control", {}},
        {{KeyCodes::Command, KeyCodes::Shift, C}, "+Shift +Control +C -C -Shift -Control", {}},
        {{KeyCodes::RightOption, KeyCodes::F5}, "+Alt +F5 -F5 -Alt", {}},
        {{KeyCodes::Command, KeyCodes::Left}, "+Alt +Left -Left -Alt", {}},
        {{KeyCodes::Command}, "", {}},
        {{KeyCodes::Control, KeyCodes::Command, Q}, "", {"lock"}},
        {{KeyCodes::Command, KeyCodes::Shift, Three}, "", {"screenshot"}},
        {{KeyCodes::Command, KeyCodes::Control, KeyCodes::Shift, Three}, "", {"screenshot to clipboard"}},
        {{KeyCodes::Control, KeyCodes::Command, KeyCodes::Right}, "", {"media 4"}},
        {{KeyCodes::Command, KeyCodes::Option, M}, "", {"minimize"}},
    };
    for (const auto &[keys, arrives, asked] : cases) {
        press(keys);
        // Both records are emptied in every round, so nothing of one case can be taken for a
        // result of the next.
        EXPECT_EQ(window.take(), arrives);
        EXPECT_EQ(desktop.take(), asked);
    }
}

TEST_F(InputEventsTest, PressesChordsOnRealKeys) {
    // `pressed` names the key by what it has in the layout. With "ru,us" the F comes from the
    // second layout, and its key has а in the first. With "ru,fr" the A is where an American
    // keyboard has Q, which is й in Russian. The German = needs Shift, so the plus of the number
    // pad is pressed instead. The French 1 needs Shift too, but its own key is taken, the one with
    // & on it.
    const struct {
        const char *layout;
        char key;
        xkb_keysym_t pressed;
    } cases[] = {{"ru,us", 'F', XKB_KEY_Cyrillic_a},
                 {"ru,fr", 'A', XKB_KEY_Cyrillic_shorti},
                 {"de", 'Z', XKB_KEY_z},
                 {"de", '=', XKB_KEY_KP_Add},
                 {"de", '-', XKB_KEY_minus},
                 {"fr", '-', XKB_KEY_KP_Subtract},
                 {"fr", '1', XKB_KEY_ampersand}};
    for (const auto &[layout, key, pressed] : cases) {
        setLayout(layout);
        // The modifier is given with the press only, and the key stays down while the display is
        // asked which one it is.
        input->postKey(*KeyCodes::of(key), true, Modifier::Command);
        EXPECT_TRUE(isDown(pressed)) << layout << key;
        input->postKey(*KeyCodes::of(key), false);
    }
    setLayout("us");
}

TEST_F(InputEventsTest, PressesTheLetterOfAShortcutWhereNoLayoutHasIt) {
    for (const char *layout : {"ru", "gr", "ara"}) {
        setLayout(layout);
        const X11Connection x11;
        // Noted before the shortcut, to show below that the borrowed c changes nothing in the
        // symbols that the layout itself has.
        const QHash before = X11Layout(x11).symbols;
        press({KeyCodes::Command, C});
        settle();
        // 54 is the code of the key that has c on an American keyboard. The letter is put there
        // for the shortcut, is found among `otherKeys` only, and is gone again some time later.
        EXPECT_EQ(X11Layout(x11).otherKeys.value(XKB_KEY_c).code, 54) << layout;
        EXPECT_EQ(X11Layout(x11).symbols, before) << layout;
        EXPECT_EQ(window.take(), "+Control +C -C -Control") << layout;
        EXPECT_TRUE(waitUntil([&] { return !X11Layout(x11).otherKeys.contains(XKB_KEY_c); })) << layout;
    }
    setLayout("us");
}

// What one of the display's keyboards writes.
static QByteArray mapOf(const QString &keyboard) {
    QProcess tool;
    tool.start("xkbcomp", {"-xkb", "-i", keyboard, qEnvironmentVariable("DISPLAY"), "-"});
    tool.waitForFinished();
    const QByteArray map = tool.readAllStandardOutput();
    // Only the part with the symbols is compared, from its heading up to the geometry; the rest of
    // what the tool writes doesn't matter here.
    const qsizetype begin = map.indexOf("xkb_symbols");
    return map.mid(begin, map.indexOf("xkb_geometry") - begin);
}

TEST_F(InputEventsTest, LeavesNoKeyChanged) {
    const X11Connection x11;
    for (const char *layout : {"ru", "ge,th"}) {
        setLayout(layout);
        // Keyboard 7 gets a layout of its own, so it would show if the symbols of one keyboard
        // were put back on another. The ASSERT below makes sure that the two do differ.
        QProcess::execute("setxkbmap", {"-device", "7", "br"}); // has letters where others have none
        const QByteArray before = mapOf("3"), other = mapOf("7");
        ASSERT_NE(before, other);
        const auto change = [&](X11KeyMap &keyboard) {
            keyboard.keysFor({xkb_utf32_to_keysym(U'你'), xkb_utf32_to_keysym(U'好')}, this);
            keyboard.addLetter(XKB_KEY_v, 55);
            x11.sync();
            // Proves that there is something to undo; otherwise the comparisons after it would
            // pass for nothing.
            EXPECT_FALSE(mapOf("3") == before);
        };
        {
            // The end of this scope is the point of it: the destructor has to take the changes
            // back, and the sync after it waits until the display has done so.
            X11KeyMap keyboard(x11);
            change(keyboard);
        }
        x11.sync();
        EXPECT_TRUE(mapOf("3") == before) << layout;
        EXPECT_TRUE(mapOf("7") == other) << layout;
        {
            X11KeyMap keyboard(x11);
            change(keyboard);
            // This replaces the symbols while the changes are in place, so the destructor finds a
            // keyboard that is no longer the one it changed, and must still leave it as the layout
            // has it.
            setLayout(layout); // as desktops do when a keyboard is plugged in
        }
        x11.sync();
        EXPECT_TRUE(mapOf("3") == before) << layout;
        {
            // Still alive while the next InputEvents begins, so its destructor can't be what
            // cleans up. The new one has to find the leftovers of a run that ended without doing
            // so.
            X11KeyMap crashed(x11);
            change(crashed);
            const auto next = begin(clock);
            // Needs an answer from the display, so everything asked of it on that connection
            // before has been done when the map is read.
            next->pointerPosition();
            EXPECT_TRUE(mapOf("3") == before) << layout;
        }
    }
    setLayout("us");
}

TEST_F(InputEventsTest, SaysWhichKeysItCannotPress) {
    CapturedLog log;
    press({KeyCodes::Fn});
    settle();
    // One warning, although the key was posted twice, down and up.
    EXPECT_EQ(log.take(), QList<QByteArray>({"⚠️ Key 63 can't be pressed on this computer"}));
}

TEST_F(InputEventsTest, GivesADragItsModifiersBackAfterAShortcut) {
    input->postKey(KeyCodes::Shift, true);
    // Presses the posted modifiers without waiting for a key, as a drag needs them.
    input->pressModifiers();
    for (const bool down : {true, false})
        input->postKey(C, down, Modifier::Command);
    // Command and C had to go out without Shift, which must be down again afterwards as the drag
    // still goes on.
    EXPECT_TRUE(isDown(XKB_KEY_Shift_L));
    // Shift has now been posted down twice and up once, so it is still held. The second release
    // below is the one that lets go of it.
    press({KeyCodes::Shift, C});
    EXPECT_TRUE(isDown(XKB_KEY_Shift_L));
    input->postKey(KeyCodes::Shift, false);
    EXPECT_FALSE(isDown(XKB_KEY_Shift_L));
}

TEST_F(InputEventsTest, PressesAKeyWithTheModifiersGiven) {
    for (const bool down : {true, false})
        input->postKey(C, down, Modifier::Command);
    // Fn, Control and F are a request to the desktop, so the window sees nothing of this step.
    for (const bool down : {true, false})
        input->postKey(F, down, Modifier::Fn | Modifier::Control);
    input->postKey(KeyCodes::Shift, true);
    for (const bool down : {true, false})
        input->postKey(C, down, Modifiers());
    EXPECT_EQ(window.take(), "+Control +C -C -Control +C -C");
    EXPECT_EQ(desktop.take(), QStringList("full screen"));
}

TEST_F(InputEventsTest, HoldsAltUntilTheSwitcherIsLeft) {
    input->postKey(KeyCodes::Command, true);
    EXPECT_EQ(window.take(), "");
    input->postKey(KeyCodes::Tab, true);
    input->postKey(KeyCodes::Tab, false);
    // Tab is up again, but Alt has to stay down as long as Command is held, because the switcher
    // closes when Alt is released.
    EXPECT_TRUE(isDown(XKB_KEY_Alt_L));
    input->postKey(KeyCodes::Command, false);
    EXPECT_TRUE(waitUntil([&] { return !isDown(XKB_KEY_Alt_L); })); // the window manager may still hold the keyboard
}

TEST_F(InputEventsTest, HoldsModifiersForClicksAndTheWheel) {
    input->movePointer({300, 200});
    input->postKey(KeyCodes::Shift, true);
    // Shift has been posted but not sent. It goes out with the click, the first thing that needs
    // it, stays down during the drag and the scrolling, and leaves when it is released.
    EXPECT_EQ(window.take(), "move 300,200");
    input->postButton(MouseButton::Left, true);
    input->movePointer({310, 200});
    input->postButton(MouseButton::Left, false);
    input->postScroll({.unit = ScrollEvent::Lines, .vertical = -2});
    input->postKey(KeyCodes::Shift, false);
    EXPECT_EQ(window.take(), "+Shift +1 move 310,200 -1 wheel 0,-120 wheel 0,-120 -Shift");

    input->postKey(KeyCodes::Command, true);
    input->pressModifiers();
    // Without a click or a key, `pressModifiers` is what sends the held Command, which is Control
    // here.
    EXPECT_EQ(window.take(), "+Control");
}

TEST_F(InputEventsTest, ZoomsWithControlOnlyWhileTheWheelTurns) {
    input->movePointer({300, 200});
    window.take();
    input->postScroll({.unit = ScrollEvent::Lines, .vertical = 1, .modifiers = Modifier::Command});
    input->postScroll({.unit = ScrollEvent::Lines, .vertical = 1});
    // Control goes down and up around the first step alone. The second event names no modifier and
    // must not inherit it.
    EXPECT_EQ(window.take(), "+Control wheel 0,120 -Control wheel 0,120");
}

TEST_F(InputEventsTest, TurnsPixelsIntoStepsOfTheWheelWithoutLosingAny) {
    input->movePointer({300, 200});
    window.take();
    for (int event = 0; event < 50; ++event)
        input->postScroll({.vertical = 3, .horizontal = -1});
    // 50 events of 3 pixels are 150, which makes three steps, and 50 of -1 make one step the other
    // way. Each event is far less than a step, so the rest must be carried on: the vertical steps
    // come with events 17, 34 and 50, at 51, 102 and 150 pixels.
    EXPECT_EQ(window.take(), "wheel 0,120 wheel 0,120 wheel 0,120 wheel -120,0");
}

TEST_F(InputEventsTest, LetsGoOfEverything) {
    input->postKey(KeyCodes::Shift, true);
    input->postKey(C, true);
    input->postButton(MouseButton::Right, true);
    window.take();
    input->releaseAll();
    // In any order, as only the result counts. The right button appears as 2.
    EXPECT_THAT(window.take().split(' '), testing::UnorderedElementsAre("-Shift", "-C", "-2"));
    EXPECT_FALSE(isDown(XKB_KEY_Shift_L));
    EXPECT_FALSE(isDown(XKB_KEY_c));

    // After `releaseAll` nothing is pressed any more, so a late event can't leave a key down that
    // nobody releases.
    input->postKey(C, true);
    input->postButton(MouseButton::Left, true);
    EXPECT_EQ(window.take(), "") << "too late";
}

TEST_F(InputEventsTest, LetsGoOfWhatACrashedRunHeld) {
    // The tool exits without releasing anything, which leaves the display with the same held keys
    // and button as a crash would.
    QProcess::execute("xdotool", {"keydown", "shift", "keydown", "c", "mousedown", "1"});
    window.take();
    input = begin(clock);
    EXPECT_THAT(window.take().split(' '), testing::UnorderedElementsAre("-Shift", "-C", "-1"));
    EXPECT_FALSE(isDown(XKB_KEY_Shift_L));
}

TEST_F(InputEventsTest, PressesTheKeyForPlaying) {
    input->postPlayKey(true);
    EXPECT_TRUE(isDown(XKB_KEY_XF86AudioPlay));
    input->postPlayKey(false);
    EXPECT_FALSE(isDown(XKB_KEY_XF86AudioPlay));
}

TEST_F(InputEventsTest, KnowsWhereThePointerIsAndTheDisplaysAre) {
    input->movePointer({17, 4});
    EXPECT_EQ(input->pointerPosition(), QPoint(17, 4));
    input->movePointerBy({-30, 5});
    // 17 - 30 would be -13, so the pointer stops at 0, while the other direction still moves from
    // 4 to 9.
    EXPECT_EQ(input->pointerPosition(), QPoint(0, 9)) << "the edge stops it";
    EXPECT_EQ(input->displays(), QList<QRect>({QRect(0, 0, 1920, 1200)}));
}

TEST_F(InputEventsTest, WritesADraftUntilAnybodyElseTouchesAnything) {
    auto draft = input->beginDraft();
    // Says whether exactly this text arrived, and empties the record, so each call tells of its
    // own text only.
    const auto isWritten = [&](const QString &text) {
        draft->type(text);
        settle();
        return window.takeText() == text;
    };
    EXPECT_TRUE(isWritten("Hé llo\b\b"));
    // None of this ends a draft: scrolling, moving the pointer, and button 4, which is a step of
    // the wheel in X11.
    input->postScroll({.unit = ScrollEvent::Lines, .vertical = 2});
    input->movePointer({7, 7});
    QProcess::execute("xdotool", {"click", "4"});
    EXPECT_TRUE(isWritten("\b"));

    const auto use = [](const QString &arguments) {
        // The arguments are copied into the function, which is called long after the parameter is
        // gone.
        return [=] { QProcess::execute("xdotool", arguments.split(' ')); };
    };
    // Touches from outside and those sent through `input` itself count alike. Even a lone Shift or
    // the mere release of a button is enough.
    const std::function<void()> touches[] = {
        use("click 1"),
        use("mousedown 1"),
        use("mouseup 1"),
        use("key Left"),
        use("key shift"),
        [&] { press({KeyCodes::Left}); },
        [&] { input->postButton(MouseButton::Left, true), input->postButton(MouseButton::Left, false); }};
    for (const auto &touch : touches) {
        draft = input->beginDraft();
        EXPECT_TRUE(isWritten("a"));
        touch();
        // Throws away what the touch itself may have typed, so the next check sees only what the
        // draft writes.
        window.takeText();
        EXPECT_FALSE(isWritten("b")) << &touch - touches;
        EXPECT_TRUE(*draft->isPressed());
        EXPECT_LT(draft->restTime(), 5s);
        // A late draft must not paste either, and the empty record below shows that not even the
        // keys for it were pressed.
        draft->paste("c");
        settle();
        EXPECT_TRUE(draft->isLate());
        EXPECT_EQ(window.take(), "");
    }
    draft = input->beginDraft();
    {
        OtherProgram other("other");
        ASSERT_TRUE(waitUntil([&] { return !window.isActive(); }));
        // Nothing is written while another window is in front, neither there nor here. Unlike
        // after a touch, the same draft goes on once its window is back, as the last lines show.
        EXPECT_FALSE(isWritten("a"));
        EXPECT_TRUE(draft->isLate());
        EXPECT_EQ(other.text(), "");
    }
    ASSERT_TRUE(waitUntil([&] { return window.isActive(); }));
    EXPECT_TRUE(isWritten("a")) << "the other has come and gone by itself";
}

TEST_F(InputEventsTest, TypesTheCharactersOfATextWhateverTheLayout) {
    const QString foreign = manyForeign().left(20); // also on a key that only "br" uses
    for (const char *layout : {"us", "br", "de", "us,ru", "ru,us", "ru"}) {
        setLayout(layout);
        for (const QString &text : {QString("Hello, World! \t1+1=2"), QString("Zoë façade €5 – “naïve” Привет 你好 😀"),
                                    QString("a\nb"), foreign}) {
            // The null character at the end must leave no trace: what arrives is compared with the
            // text without it. A line break is typed as Enter, which the window records as a
            // carriage return.
            input->typeText(text + QChar::Null);
            EXPECT_EQ(window.takeText(), QString(text).replace('\n', '\r')) << layout;
        }
    }
    setLayout("us");
}

TEST_F(InputEventsTest, LeavesNoLettersWhereProgramsLookForThoseOfThePersonsShortcuts) {
    for (const char *layout : {"ru,us", "ru"}) {
        setLayout(layout);
        input->typeText("via");
        EXPECT_EQ(window.takeText(), "via");
        // Both layouts begin with Cyrillic. Typing Latin letters must not make them look like
        // Latin ones, not even right after it.
        EXPECT_FALSE(X11Layout(X11Connection()).isLatin()) << layout;
    }
    setLayout("us");
}

TEST_F(InputEventsTest, TypesAsWrittenWhileModifiersAreDown) {
    // Switches Caps Lock on with one tap. With that and the held Control, plain key presses would
    // give neither the right capitals nor any text.
    for (const bool down : {true, false})
        input->postKey(KeyCodes::CapsLock, down);
    input->postKey(KeyCodes::Command, true);
    input->pressModifiers();
    input->typeText("aBé");
    EXPECT_EQ(window.takeText(), "aBé");
    // Typing has to put the held modifier aside, and this shows that it is put back.
    EXPECT_TRUE(isDown(XKB_KEY_Control_L));
    input->postKey(KeyCodes::Command, false);
    for (const bool down : {true, false})
        input->postKey(*KeyCodes::of('X'), down);
    EXPECT_EQ(window.takeText(), "X") << "Caps Lock is on again";
    // A second tap switches the lock off. It belongs to the display and would change what later
    // tests type.
    for (const bool down : {true, false})
        input->postKey(KeyCodes::CapsLock, down);
}

TEST_F(InputEventsTest, WaitsForAProgramThatLagsButKeepsThePointerFree) {
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    const auto whileItLags = [&](const std::function<void()> &write) {
        editor.setStopped(true);
        write();
        input->postButton(MouseButton::Right, false);
        input->movePointer({5, 6});
        EXPECT_EQ(input->pointerPosition(), QPoint(5, 6));
        const Clock::Duration start = clock.elapsed();
        // Used as a plain delay, so its result is of no interest.
        waitUntil([&] { return clock.elapsed() - start > 400ms; }); // the program lags for this long
        editor.setStopped(false);
        settle();
    };
    whileItLags([&] { input->typeText(manyForeign()); });
    ASSERT_TRUE(waitUntil([&] { return editor.text() == manyForeign(); }));
    editor.tell("dawdle"); // it says that it has read its keys before it acts on them
    editor.text();         // the order has arrived
    // Each text has to be fetched before the next one replaces it on the clipboard. If "two" came
    // too early, the first paste would insert it as well, and C has to wait for both.
    whileItLags([&] {
        input->paste("one");
        input->paste("two");
        press({C});
    });
    EXPECT_TRUE(waitUntil([&] { return editor.text() == manyForeign() + "onetwoc"; })) << editor.text().toStdString();
}

TEST_F(InputEventsTest, WaitsUntilAProgramHasStarted) {
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    editor.tell("start");
    editor.text(); // the order has arrived
    // The program can answer `text` and still not be ready for keys. This call is what holds C
    // back until it is.
    input->awaitRest();
    press({C});
    EXPECT_TRUE(waitUntil([&] { return editor.text() == "c"; }));
}

TEST_F(InputEventsTest, TypesNoFasterThanAnInputMethodCanFollow) {
    const X11Connection x11;
    const xcb_atom_t server = x11.atom("@server=test");
    // An input method of the older kind counts as present when it owns its selection and is listed
    // on the root window, so both are set up.
    xcb_set_selection_owner(x11, x11.createHiddenWindow(), server, XCB_CURRENT_TIME);
    const std::function<void(bool)> announcements[] = {[&](bool isThere) {
                                                           // `isThere` serves as the number of atoms: one lists
                                                           // the server, none leaves the list empty.
                                                           xcb_change_property(x11, XCB_PROP_MODE_REPLACE, x11.root(),
                                                                               x11.atom("XIM_SERVERS"), XCB_ATOM_ATOM,
                                                                               32, isThere, &server);
                                                           x11.sync();
                                                       },
                                                       [](bool isThere) {
                                                           QDBusConnection session = QDBusConnection::sessionBus();
                                                           isThere ? session.registerService("org.freedesktop.IBus")
                                                                   : session.unregisterService("org.freedesktop.IBus");
                                                       }};
    for (const auto &announce : announcements) {
        announce(true);
        OtherProgram editor("editor");
        ASSERT_TRUE(editor.comesToTheFront());
        editor.tell("relay");
        editor.text(); // the order has arrived
        // Split into pieces, some of a single letter, so the pace has to be kept from one call to
        // the next and not only within a text.
        for (const QString text : {"hello ", "w", "o", "rld"})
            input->typeText(text);
        EXPECT_TRUE(waitUntil([&] { return editor.text() == "hello world"; })) << editor.text().toStdString();
        announce(false);
    }
}

TEST_F(InputEventsTest, GivesNoOtherProgramWhatWaitedForOneThatHangs) {
    TestClock fast; // its pauses take no time
    input = begin(fast);
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    editor.setStopped(true);
    input->typeText(manyForeign());
    input->paste("password");
    press({KeyCodes::Return});
    EXPECT_TRUE(waitUntil([&] { return fast.elapsed() > 2s; })); // a shortcut would have had its effect by then
    X11Connection().askWindowManager("_NET_ACTIVE_WINDOW", window.winId(), {2}); // as the person
    // Neither the rest of the typed text nor the password may go to the window that has come to
    // the front instead. The C after it shows that new keys are not held up by what was given up.
    EXPECT_EQ(window.takeText(), "");
    press({C});
    EXPECT_EQ(window.takeText(), "c");
    editor.setStopped(false);
    input.reset();
}

TEST_F(InputEventsTest, GivesAWindowOfOursNothingThatIsForOthers) {
    bool isRefused = false;
    const Subscription refusals = input->refusals.add(main, [&] { isRefused = true; });
    Keyboard &others = input->forOthers(TypedBy::Task);
    // Text, paste, a single key and bare modifiers: each way of writing has to be refused on its
    // own while a window of this program is in front.
    const std::function<void()> ways[] = {[&] { others.typeText("typed "); }, [&] { others.paste("pasted "); },
                                          [&] {
                                              for (const bool down : {true, false})
                                                  others.postKey(C, down, Modifiers());
                                          },
                                          [&] {
                                              others.postKey(KeyCodes::Shift, true);
                                              others.pressModifiers();
                                              others.postKey(KeyCodes::Shift, false);
                                          }};
    for (const auto &write : ways) {
        write();
        settle();
        // Reading the flag also clears it, so each way must be refused anew; the number tells
        // which one was not.
        EXPECT_TRUE(std::exchange(isRefused, false)) << &write - ways;
    }
    EXPECT_EQ(window.take(), "");
    EXPECT_FALSE(others.hasWindow(others.frontWindow()));

    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    EXPECT_TRUE(others.hasWindow(others.frontWindow()));
    // The same calls as before, now with another program in front. Shift leaves no text, so three
    // parts are expected.
    for (const auto &write : ways)
        write();
    settle();
    EXPECT_TRUE(waitUntil([&] { return editor.text() == "typed pasted c"; })) << editor.text().toStdString();
    EXPECT_FALSE(isRefused);
}

TEST_F(InputEventsTest, WritesForOthersWhateverModifiersThePersonHolds) {
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    Keyboard &others = input->forOthers(TypedBy::Task);
    QString written;
    const std::pair<QString, std::function<void()>> ways[] = {{"typed ", [&] { others.typeText("typed "); }},
                                                              {"pasted ", [&] { others.paste("pasted "); }},
                                                              {"c", [&] {
                                                                   for (const bool down : {true, false})
                                                                       others.postKey(C, down);
                                                               }}};
    // Three modifiers with three ways of writing each, and the text adds up in the editor. With
    // Control held, the plain C would otherwise be a shortcut.
    for (const QString modifier : {"ctrl", "shift", "alt"}) {
        for (const auto &[text, write] : ways) {
            QProcess::execute("xdotool", {"keydown", modifier});
            EXPECT_TRUE(input->isSomebodyPressing());
            write();
            settle();
            written += text;
            EXPECT_TRUE(waitUntil([&] { return editor.text() == written; })) << editor.text().toStdString();
            // Released only after the text has arrived, so the writing can't depend on the person
            // letting go.
            QProcess::execute("xdotool", {"keyup", modifier});
            EXPECT_FALSE(input->isSomebodyPressing());
        }
    }
    QProcess::execute("xdotool", {"keydown", "BackSpace"});
    EXPECT_TRUE(input->isSomebodyPressing());
    QProcess::execute("xdotool", {"keyup", "BackSpace"});
    EXPECT_FALSE(input->isSomebodyPressing());
}

TEST_F(InputEventsTest, PastesForOthersAlsoWhenThePersonBeginsACapitalMeanwhile) {
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    QObject person;
    // The signal comes when the text is put on the clipboard, after the paste has begun and before
    // the editor has fetched anything. Shift goes down right then. The connection ends with
    // `person`.
    QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, &person, [] {
        QProcess::execute("xdotool", {"keydown", "shift"});
    });
    input->forOthers(TypedBy::Task).paste("text");
    settle();
    EXPECT_TRUE(waitUntil([&] { return editor.text() == "text"; })) << editor.text().toStdString();
    QProcess::execute("xdotool", {"keyup", "shift"});
}

TEST_F(BetweenProgramsTest, GivesNothingToAWindowThatThePersonSwitchesToMeanwhile) {
    const xcb_window_t editorsWindow = x11.frontWindow();
    InterruptedClock waiting;
    input = begin(waiting);
    Keyboard &others = input->forOthers(TypedBy::Task);
    for (const auto write : {&Keyboard::paste, &Keyboard::typeText}) {
        // Each round starts in the editor again, as the previous one ended in the other window.
        x11.askWindowManager("_NET_ACTIVE_WINDOW", editorsWindow, {2});
        ASSERT_TRUE(waitUntil([&] { return x11.frontWindow() == editorsWindow; }));
        QProcess::execute("xdotool", {"keydown", "alt"});
        // Set before the writing starts, so the person switches windows during its first pause and
        // only then lets go of Alt. What was meant for the editor must not go to whatever is in
        // front after the wait.
        waiting.meanwhile = [&] { // it waits until the key is up
            x11.askWindowManager("_NET_ACTIVE_WINDOW", otherWindow, {2});
            while (x11.frontWindow() != otherWindow)
                clock.sleep(1ms);
            QProcess::execute("xdotool", {"keyup", "alt"});
        };
        (others.*write)("text");
        settle();
        EXPECT_EQ(other.text(), "");
    }
    input.reset();
}

TEST_F(InputEventsTest, LeavesASelectionWhenTheProgramHasDoneWhatThePersonsKeysAskOfIt) {
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    input->typeText("mine");
    ASSERT_TRUE(waitUntil([&] { return editor.text() == "mine"; }));
    editor.setStopped(true);
    QProcess::execute("xdotool", {"key", "ctrl+a"});
    std::atomic<bool> isAsked = false;
    // The function is to be asked for keys only when the program has acted on Control and A. Then
    // Right puts the caret behind "mine" and "!" is added. Pressed too early, it would do nothing,
    // and "!" would replace the selected text.
    input->leaveSelection([&] {
        isAsked = true;
        return QList<quint16>{KeyCodes::Right};
    });
    input->typeText("!");
    const Clock::Duration start = clock.elapsed();
    // Ends early if the function is asked, which would be the failure; otherwise 300 ms pass
    // without it.
    waitUntil([&] { return isAsked || clock.elapsed() - start > 300ms; });
    EXPECT_FALSE(isAsked);
    editor.setStopped(false);
    EXPECT_TRUE(waitUntil([&] { return editor.text() == "mine!"; })) << editor.text().toStdString();
}

TEST_F(InputEventsTest, KnowsThatATextHasArrivedWhoeverFetchesItForTheProgram) {
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    for (const QByteArray way : {"another connection", "another process"}) {
        editor.tell("fetch by " + way);
        editor.text(); // the order has arrived
        input->paste(way);
        settle();
        EXPECT_TRUE(input->hasFetchedText()) << way.toStdString();
    }
    EXPECT_EQ(editor.text(), "another connectionanother process");

    X11Connection().askWindowManager("_NET_ACTIVE_WINDOW", window.winId(), {2});
    ASSERT_TRUE(waitUntil([&] { return window.isActive(); }));
    Keyboard &others = input->forOthers(TypedBy::Task);
    others.paste("refused");
    settle();
    // A refused text was never on offer, so nobody can have fetched it, whatever happened to the
    // texts before.
    EXPECT_FALSE(others.hasFetchedText());
}

TEST_F(BetweenProgramsTest, LetsAProgramDoWhatAShortcutForTheClipboardAsksBeforeTheNextText) {
    other.tell("copy copied ");
    ASSERT_TRUE(waitUntil([] { return QGuiApplication::clipboard()->text() == "copied "; }));
    // The editor keeps its text from round to round. V inserts "copied " before "text". A and X
    // then empty it, so only "text" is left. At last A, X and V cut "text" and put it back, and
    // another "text" follows.
    for (const auto &[keys, written] : {std::pair("V", "copied text"), {"AX", "text"}, {"AXV", "texttext"}}) {
        editor.tell("dawdle");
        editor.text(); // the order has arrived
        for (const char *key = keys; *key; ++key)
            press({KeyCodes::Command, *KeyCodes::of(*key)});
        input->paste("text");
        settle();
        EXPECT_EQ(editor.text(), written) << keys;
    }

    // Nor may a letter take the place of what is only about to be cut.
    editor.tell("cut and paste late");
    editor.text();
    press({KeyCodes::Command, *KeyCodes::of('A')});
    press({KeyCodes::Command, *KeyCodes::of('X')});
    input->typeText("-");
    press({KeyCodes::Command, *KeyCodes::of('V')});
    settle();
    // "texttext" was there. Had "-" been typed before the cut took effect, it would have replaced
    // the selection, and nothing would have been left to cut and paste.
    EXPECT_TRUE(waitUntil([&] { return editor.text() == "-texttext"; })) << editor.text().toStdString();
}

TEST_F(BetweenProgramsTest, HoldsUpAKeyOnlyBehindAPasteWhoseTextWouldComeLater) {
    // While the editor is asked for its text, the test can't hand out any: what is copied is the other program's.
    editor.tell("cut and paste late");
    PatientClock patient;
    input = begin(patient);
    other.tell("copy copied");
    ASSERT_TRUE(waitUntil([] { return QGuiApplication::clipboard()->text() == "copied"; }));
    press({KeyCodes::Command, *KeyCodes::of('V')});
    press({M});
    settle();
    // Waits for the length alone, 7 for "copiedm", so a wrong order fails below with the text in
    // the message.
    EXPECT_TRUE(waitUntil([&] { return editor.text().size() == 7; }));
    EXPECT_EQ(editor.text(), "copiedm");

    StoppedClock stopped;
    // With this clock no waiting for a time limit would end, so M can go down only if nothing
    // holds it behind the copying.
    input = begin(stopped);
    press({KeyCodes::Command, C}); // nothing is selected, so the program copies nothing
    input->postKey(M, true);
    // `isDownNow`, because settling first might wait for the very thing that is stuck.
    EXPECT_TRUE(waitUntil([&] { return isDownNow(XKB_KEY_m); }));
    input->postKey(M, false);
    settle();
    input.reset();
}

TEST_F(InputEventsTest, GoesOnWithATaskOnceItsKeysHaveHadTheirEffect) {
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    Keyboard &task = input->forOthers(TypedBy::Task);
    editor.setStopped(true); // as if it were busy
    const Timer end = clock.after(1s, main, [&] { editor.setStopped(false); });
    // Comes back only when the editor runs again and has opened the letter. If the task went on
    // sooner, its text would land in the editor's first window.
    pressForTask(*KeyCodes::of('N'), Modifier::Command);
    task.paste("Dear Ann");
    settle();
    EXPECT_EQ(editor.text("letter"), "Dear Ann");
    EXPECT_EQ(editor.text(), "");

    // Selects and cuts "Dear Ann", so the program itself now owns what is on the clipboard.
    pressForTask(*KeyCodes::of('A'), Modifier::Command);
    pressForTask(*KeyCodes::of('X'), Modifier::Command);
    for (const char *text : {"one ", "two "}) {
        task.keepCopied();
        task.paste(text);
        settle();
    }
    // Has to paste "Dear Ann", kept aside by `keepCopied`, and not "two ", the task's last text.
    pressForTask(*KeyCodes::of('V'), Modifier::Command);
    EXPECT_EQ(editor.text("letter"), "one two Dear Ann") << "what it has cut itself";

    pressForTask(*KeyCodes::of('A'), Modifier::Command);
    task.keepCopied();
    task.paste("again ");
    // The letter holds "again " only, and the program copies it. That is newer than what was kept
    // aside, so after Right the paste doubles it.
    pressForTask(*KeyCodes::of('A'), Modifier::Command);
    pressForTask(*KeyCodes::of('C'), Modifier::Command);
    pressForTask(KeyCodes::Right, {});
    pressForTask(*KeyCodes::of('V'), Modifier::Command);
    EXPECT_EQ(editor.text("letter"), "again again ") << "what it has copied of its own text";

    // Enter closes the letter, so the next text has to wait until the editor's first window is
    // back.
    pressForTask(KeyCodes::Return, {});
    task.paste("Back again");
    settle();
    EXPECT_EQ(editor.text(), "Back again") << "behind the letter, which Enter has closed";
}

TEST_F(InputEventsTest, GivesAProgramNoKeyOfATaskSoonerThanAPersonWould) {
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    editor.tell("drop hasty keys");
    editor.text(); // the order has arrived
    for (int key = 0; key < 3; ++key)
        pressForTask(M, {});
    input->forOthers(TypedBy::Task).paste("text");
    pressForTask(M, {});
    // A key that followed another, or the paste, too closely would be missing here.
    EXPECT_EQ(editor.text(), "mmmtextm");
}

TEST_F(InputEventsTest, GoesOnWithATaskOnceTheDesktopShowsTheDialogThatAProgramHasAskedFor) {
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    TestFilePortal portal({});
    // Leaves the question open, so the dialog is what the task waits for.
    portal.choosesAtOnce = false;
    std::unique_ptr<OtherProgram> dialog; // has to start first
    // The dialog appears a second after the start, much later than the shortcut, and the next step
    // may come only then.
    Timer start = clock.after(1s, main, [&] { dialog = std::make_unique<OtherProgram>("dialog"); });
    const X11Connection x11;
    pressForTask(*KeyCodes::of('O'), Modifier::Command, [&] {
        EXPECT_EQ(portal.questions, 1);
        EXPECT_TRUE(dialog && x11.numbers(x11.frontWindow(), "_NET_WM_PID").value(0) == dialog->processId());
    });
}

TEST_F(InputEventsTest, PutsNothingElseOnTheClipboardWhileABrowserStillLooksAtATasksText) {
    OtherProgram browser("browser");
    ASSERT_TRUE(browser.comesToTheFront());
    browser.tell("fetch again and again");
    browser.text(); // the order has arrived
    for (const char *text : {"one ", "two "})
        input->forOthers(TypedBy::Task).paste(text);
    settle();
    // The browser fetches a text several times. If the second one replaced the first too early,
    // "two " would appear twice.
    EXPECT_EQ(browser.text(), "one two ");
}

TEST_F(BetweenProgramsTest, GivesBackWhatIsCopiedJustBeforeATextIsPasted) {
    Keyboard &dictation = input->forOthers(TypedBy::Dictation);
    other.text(); // it has started, and copies at once
    QObject context;
    const auto isOurs = [this] { return x11.isOurs(x11.ownerOf(x11.atom("CLIPBOARD"))); };
    // The flag lives inside the function, which is why it is mutable. Only the first change, the
    // dictated text arriving on the clipboard, makes the other program copy; the changes that
    // follow from it are ignored.
    QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, &context, [&, isCopied = false]() mutable {
        if (std::exchange(isCopied, true))
            return;
        other.tell("copy theirs");
        // Holds this thread until the other program owns the clipboard, so its copy surely falls
        // between offering the text and pasting it.
        while (isOurs())
            std::this_thread::sleep_for(1ms);
    });
    dictation.paste("text");
    dictation.giveCopiedBack();
    settle();
    EXPECT_EQ(editor.text(), "text");
    EXPECT_TRUE(waitUntil([] { return QGuiApplication::clipboard()->text() == "theirs"; }));
}

TEST_F(BetweenProgramsTest, PastesWhatWasCopiedLastAlsoWhereThatCameFromThisProgram) {
    Keyboard &task = input->forOthers(TypedBy::Task);
    const auto tap = [&](char letter) {
        for (const bool down : {true, false})
            task.postKey(*KeyCodes::of(letter), down, Modifier::Command);
        task.afterKeys([] {});
        settle();
    };
    other.tell("copy before");
    ASSERT_TRUE(waitUntil([] { return QGuiApplication::clipboard()->text() == "before"; }));
    task.keepCopied();
    task.paste("one "); // and then it stops
    settle();
    QGuiApplication::clipboard()->setText("two "); // in a window of ours
    tap('V');
    // Three candidates are about: "before", which was kept aside, "one ", which the task pasted,
    // and "two ", copied in this program since. The latest has to win.
    EXPECT_EQ(editor.text(), "one two ");

    task.keepCopied();
    task.paste("three ");
    settle();
    QProcess::execute("xdotool", {"key", "shift+Home"});
    const QString selected = "one two three ";
    ASSERT_TRUE(waitUntil([&] { return QGuiApplication::clipboard()->text(QClipboard::Selection) == selected; }));
    // For the next shortcut the program in front passes for a terminal, where what is selected is
    // copied by this program and not by a key.
    running.set({{.categories = {"TerminalEmulator"}}}, 0);
    tap('C');
    running.set({}, -1);
    tap('V');
    // The selected text is pasted over itself, so nothing changes. Had "two " or "three " been
    // pasted, it would stand here alone.
    EXPECT_EQ(editor.text(), selected);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), selected);
}

TEST_F(BetweenProgramsTest, HoldsUpNoKeyOfThePersonBehindAProgramThatHangs) {
    editor.setStopped(true);

    // A task has got stuck there.
    StoppedClock stopped;
    // On a clock that stands still the task's shortcut and paste wait for ever, so F goes down
    // only if the person's keys don't queue behind a task.
    input = begin(stopped);
    Keyboard &task = input->forOthers(TypedBy::Task);
    for (const bool down : {true, false})
        task.postKey(M, down, Modifier::Command);
    task.paste("task");
    input->postKey(F, true);
    EXPECT_TRUE(waitUntil([&] { return isDownNow(XKB_KEY_f); }));
    input->postKey(F, false);

    input = begin(clock);
    // Now the person's own paste is stuck, with real time, and again the next key must not wait
    // for it.
    press({KeyCodes::Command, *KeyCodes::of('V')});
    input->postKey(F, true);
    EXPECT_TRUE(waitUntil([&] { return isDownNow(XKB_KEY_f); }));
    input->postKey(F, false);

    // Their own text has, and they leave.
    input->typeText(manyForeign());
    press({KeyCodes::Command, KeyCodes::Tab});
    // Leaving has to work although text for the hanging editor is still waiting.
    EXPECT_TRUE(waitUntil([&] { return x11.frontWindow() == otherWindow; }));
    editor.setStopped(false);
}

TEST_F(BetweenProgramsTest, PastesNoOtherTextTwiceInPlaceOfOneThatTheyLeaveBehind) {
    const xcb_window_t editorsWindow = x11.frontWindow();
    editor.setStopped(true);
    input->paste("first");
    input->paste("second");
    press({KeyCodes::Command, KeyCodes::Tab});
    EXPECT_TRUE(waitUntil([&] { return x11.frontWindow() == otherWindow; }));
    editor.setStopped(false);
    x11.askWindowManager("_NET_ACTIVE_WINDOW", editorsWindow, {2});
    EXPECT_TRUE(waitUntil([&] { return x11.frontWindow() == editorsWindow; }));
    input->awaitRest();
    settle();
    // The editor reads the keys of the first paste only after it runs again, so "first" must still
    // be on offer then. "second" was given up when the person left, and must neither take the
    // place of "first" nor come after it.
    EXPECT_EQ(editor.text(), "first");
}

TEST_F(BetweenProgramsTest, KnowsThatATextHasArrivedHoweverLongTheProgramHung) {
    editor.setStopped(true);
    HurriedClock fast;
    input = begin(fast);
    input->paste("text");
    // The paste has to be under way before the clock is moved.
    ASSERT_TRUE(waitUntil([] { return QGuiApplication::clipboard()->text() == "text"; }));
    fast.pass(1min);
    const Clock::Duration later = fast.elapsed() + 5min; // from here on, only pauses move this clock
    EXPECT_TRUE(waitUntil([&] { return fast.elapsed() > later; })) << "nobody waits any more";
    // From here on pauses are real, so the editor has time to fetch the text while it is being
    // waited for.
    fast.isHurried = false;
    editor.setStopped(false);
    settle();
    EXPECT_TRUE(input->hasFetchedText());
    input.reset();
}

TEST_F(BetweenProgramsTest, LosesNoLetterInAProgramThatReadsItOnlyWhenThePersonHasGoneElsewhere) {
    editor.setStopped(true);
    TestClock fast;
    input = begin(fast);
    // No key of the American layout has é, so one is borrowed for it. The editor reads the key
    // press a minute later, when another window is in front; had the key been given back by then,
    // the letter would be lost.
    input->typeText("é");
    settle();
    x11.askWindowManager("_NET_ACTIVE_WINDOW", otherWindow, {2});
    ASSERT_TRUE(other.comesToTheFront());
    fast.advance(1min);
    editor.setStopped(false);
    EXPECT_TRUE(waitUntil([&] { return !editor.text().isEmpty(); }));
    EXPECT_EQ(editor.text(), "é");
    input.reset();
}

TEST_F(BetweenProgramsTest, KeepsWhatThePersonTypesAndTapsInOrder) {
    other.tell("copy copied");
    ASSERT_TRUE(waitUntil([] { return QGuiApplication::clipboard()->text() == "copied"; }));
    for (int round = 0; round < 5; ++round) {
        input->typeText("é");
        // A second keyboard for the same person: its shortcuts have to queue together with what is
        // typed through `input`, not beside it. Several rounds, because a wrong order may depend
        // on timing.
        Keyboard &shortcuts = input->forOthers(TypedBy::Person);
        for (const bool down : {true, false})
            shortcuts.postKey(*KeyCodes::of('V'), down, Modifier::Command);
        input->typeText("a");
    }
    settle();
    const QString expected = QString("écopieda").repeated(5);
    EXPECT_TRUE(waitUntil([&] { return editor.text().size() == expected.size(); }));
    EXPECT_EQ(editor.text(), expected);
}

TEST_F(BetweenProgramsTest, PastesItsTextOnceWhoeverCopiesMeanwhile) {
    InterruptedClock waiting;
    input = begin(waiting);
    // Waits until the text is on the clipboard and lets the other program replace it before the
    // paste goes on. Neither "theirs" nor a second "text" may reach the editor.
    waiting.meanwhile = [&] {
        while (readSelection(QClipboard::Clipboard) != "text")
            clock.sleep(1ms);
        other.tell("copy theirs");
        while (readSelection(QClipboard::Clipboard) != "theirs")
            clock.sleep(1ms);
    };
    input->paste("text");
    settle();
    EXPECT_EQ(editor.text(), "text");
    input.reset();
}

TEST_F(BetweenProgramsTest, GivesBackAtOnceWhatWasCopiedIfItHasPastedNothing) {
    Keyboard &dictation = input->forOthers(TypedBy::Dictation);
    other.tell("copy theirs");
    ASSERT_TRUE(waitUntil([] { return QGuiApplication::clipboard()->text() == "theirs"; }));
    const auto draft = dictation.beginDraft();
    // This touch makes the draft late, so its paste is refused. Giving back what was copied must
    // then not wait for a text that nobody will fetch.
    QProcess::execute("xdotool", {"key", "a"});
    dictation.keepCopied();
    draft->paste("text");
    dictation.giveCopiedBack();
    settle();
    EXPECT_TRUE(draft->isLate());
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "theirs");
}

TEST_F(BetweenProgramsTest, AsksNobodyForWhatIsCopiedOnceTheProgramEnds) {
    other.tell("copy and hang");
    const auto owner = [this] { return x11.ownerOf(x11.atom("CLIPBOARD")); };
    // The owner may be another window than the one in front, so the programs behind both are
    // compared.
    ASSERT_TRUE(waitUntil([&] { return x11.clientOf(owner()) == x11.clientOf(otherWindow); }));
    input->paste("text"); // which waits for this thread
    input.reset();
    EXPECT_FALSE(other.isStopped()) << "it would hold up the end";
    // Lets it run in case it was asked after all, so it can end.
    other.setStopped(false);
}

TEST_F(InputEventsTest, TakesNobodyForTheProgramWhoKeepsWhateverIsCopied) {
    const X11Connection x11;
    OtherProgram keeper("keeper");
    ASSERT_TRUE(keeper.comesToTheFront());
    // Noted while the keeper is in front; later its title shows what it has kept.
    const xcb_window_t itsWindow = x11.frontWindow();
    keeper.tell("keep what is copied");
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    editor.tell("button"); // where nothing can be pasted
    keeper.text();         // the order has arrived
    TestClock fast;
    const std::atomic<bool> isEnding = false;
    X11Clipboard receiver(fast, main, worker, isEnding);
    worker.post([&] { receiver.offer(copiedText("text")); });
    ASSERT_TRUE(waitUntil([&] { return x11.property(itsWindow, "_NET_WM_NAME") == "text"; }));
    receiver.awaitTelling(fast);
    std::atomic<bool> haveWeRead = false; // as this program does with all that is copied, however late
    worker.post([&] { haveWeRead = readSelection(QClipboard::Clipboard) == "text"; });
    EXPECT_TRUE(waitUntil([&] { return haveWeRead.load(); }));
    // The keeper and this program have both read the text by now, but neither is the program in
    // front, so it doesn't count as pasted.
    EXPECT_FALSE(receiver.isFetched());
    fast.sleep(2s);
    EXPECT_FALSE(receiver.isFetched());
}

TEST_F(InputEventsTest, TakesKdesKeeperForNobodyWhoPastesWhenItIsLate) {
    const QTemporaryDir folder;
    const QString plasma = folder.filePath("plasmashell");
    // The helper runs under the file name of KDE's shell, which keeps what is copied.
    ASSERT_TRUE(QFile::copy(OtherProgram::file(), plasma));
    OtherProgram keeper("keeper", plasma);
    ASSERT_TRUE(keeper.comesToTheFront());
    const X11Connection x11;
    const xcb_window_t itsWindow = x11.frontWindow();
    keeper.tell("keep what is copied");
    keeper.text(); // the order has arrived
    const OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    // Stopped while the text is offered, so it fetches late, at a time when a program that pastes
    // might do so too.
    keeper.setStopped(true);
    TestClock fast;
    const std::atomic<bool> isEnding = false;
    X11Clipboard receiver(fast, main, worker, isEnding);
    worker.post([&] { receiver.offer(copiedText("text")); });
    settle();
    receiver.awaitTelling(fast);
    keeper.setStopped(false);
    ASSERT_TRUE(waitUntil([&] { return x11.property(itsWindow, "_NET_WM_NAME") == "text"; }));
    receiver.isFetched(); // hears of it
    fast.sleep(2s);
    EXPECT_FALSE(receiver.isFetched());
}

TEST_F(InputEventsTest, HardlyWaitsAgainForAWindowThatTakesNoText) {
    QProcess terminal;
    // Takes the effect from the keys that paste in xterm, so they arrive and yet nothing is ever
    // fetched.
    terminal.start("xterm", {"-xrm", "*translations: #override Shift <Key>Insert: ignore()"});
    const X11Connection x11;
    ASSERT_TRUE(waitUntil([&] { return x11.property(x11.frontWindow(), "WM_CLASS").startsWith("xterm"); }));
    const auto timeWaited = [&] {
        const Clock::Duration start = clock.elapsed();
        input->paste("text");
        settle();
        EXPECT_FALSE(input->hasFetchedText());
        return clock.elapsed() - start;
    };
    const Clock::Duration first = timeWaited();
    EXPECT_GE(first, 3s);
    // Compared with the first wait and not with a fixed time: the second has to be at least a
    // second shorter.
    EXPECT_LT(timeWaited(), first - 1s);
    terminal.kill();
    terminal.waitForFinished();
}

TEST_F(InputEventsTest, LosesNothingOfMuchThatWaitsToBeTyped) {
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    editor.setStopped(true);
    input->typeText(manyForeign());
    // 500 taps are 1,000 events that queue behind the typed text and must all arrive, in order.
    for (int key = 0; key < 500; ++key)
        press({C});
    editor.setStopped(false);
    EXPECT_TRUE(waitUntil([&] { return editor.text() == manyForeign() + QString(500, 'c'); }));
}

TEST_F(InputEventsTest, MixesNoLettersOfTwoTextsThatComeAtOnce) {
    OtherProgram editor("editor");
    ASSERT_TRUE(editor.comesToTheFront());
    QString theirs;
    for (char16_t character = u'가'; character < u'가' + 60; ++character)
        theirs += character;
    for (int round = 0; round < 3; ++round) {
        input->typeText(manyForeign());
        input->forOthers(TypedBy::Task).typeText(theirs);
        settle();
    }
    const auto isOf = [](const QString &text) { return [=](QChar character) { return text.contains(character); }; };
    QString mine = editor.text(), others = mine;
    // Without the characters of the other text, each must be there whole and in order, three
    // times. A key given to one text while the other still needs it would show as a wrong or
    // missing letter. Which of the two comes first is left open.
    EXPECT_EQ(mine.removeIf(isOf(theirs)), manyForeign().repeated(3));
    EXPECT_EQ(others.removeIf(isOf(manyForeign())), theirs.repeated(3));
}

TEST_F(InputEventsTest, CopiesInATerminalWithoutAnyKeyForWhatRunsThere) {
    QClipboard &clipboard = *QGuiApplication::clipboard();
    const Clipboard heard;
    const RunningApplication terminal{.categories = {"TerminalEmulator"}}, editor{.categories = {"TextEditor"}};
    // Once the program in front is a terminal, and once it is an editor with the caret in a
    // terminal panel, which only `focus` tells.
    for (const auto &[front, isPanel] : {std::pair(terminal, false), {editor, true}}) {
        running.set({front}, 0);
        focus.isTerminal = isPanel ? std::optional(true) : std::nullopt;
        clipboard.setText("selected", QClipboard::Selection);
        for (const auto &[key, copied] : {std::pair('Z', "before"), {'X', "selected"}, {'C', "selected"}}) {
            clipboard.setText("before");
            const int count = heard.changeCount();
            press({KeyCodes::Command, *KeyCodes::of(key)});
            EXPECT_EQ(window.take(), "") << key;
            EXPECT_EQ(clipboard.text(), copied) << key;
            // Z copies nothing, so the count stays. X and C both take what is selected, without
            // any key for the window.
            EXPECT_EQ(heard.changeCount() > count, key != 'Z') << key;
        }
        clipboard.setText("before");
        focus.isBare = true;
        press({KeyCodes::Command, C});
        settle();
        EXPECT_EQ(clipboard.text(), "before") << "it only hands out what was selected";
        focus.isBare = false;

        press({KeyCodes::Control, C});
        EXPECT_EQ(window.take(), "+Control +C -C -Control") << "this one is meant to interrupt";
        const int count = heard.changeCount();
        input->paste("text");
        // Only the beginning is compared, as the order in which the two modifiers are released
        // doesn't matter.
        EXPECT_THAT(window.take().toStdString(), testing::StartsWith("+Shift +Control +V -V"));
        EXPECT_EQ(heard.changeCount(), count) << "nobody has copied it";
    }

    OtherProgram other("other");
    ASSERT_TRUE(other.comesToTheFront());
    press({KeyCodes::Command, C});
    settle();
    // "selected" still belongs to the window of this program, so it must not be copied for another
    // one; "text" is left from the last paste.
    EXPECT_EQ(clipboard.text(), "text") << "what is selected is not of the one in front";
}

TEST_F(InputEventsTest, CopiesWithAHarmlessKeyWhereTheCaretMayBeInATerminal) {
    const QTemporaryDir folder;
    const QString library = folder.filePath("libvte-2.91.so.0");
    // Any library will do, as only its file name counts: the process then seems to have loaded the
    // terminal widget VTE. `cat` waits for input and so stays alive.
    ASSERT_TRUE(QFile::copy("/lib/x86_64-linux-gnu/libutil.so.1", library));
    QProcess program;
    program.start("env", {"LD_PRELOAD=" + library, "cat"});
    ASSERT_TRUE(waitUntil(
        [&] { return contentOf(QString("/proc/%1/maps").arg(program.processId())).contains(library.toUtf8()); }));
    running.set({{.processId = program.processId()}}, 0);
    press({KeyCodes::Command, C});
    // While it is unknown whether the caret is in a terminal, Control and C could interrupt what
    // runs there. Control and Insert copy without that risk. Once `focus` rules a terminal out,
    // the usual keys are used again.
    EXPECT_EQ(window.take(), "+Control +Ins -Ins -Control");
    focus.isTerminal = false;
    press({KeyCodes::Command, C});
    EXPECT_EQ(window.take(), "+Control +C -C -Control");
    program.kill();
    program.waitForFinished();
}

TEST_F(InputEventsTest, PastesWithTheKeysOfAnEditorWhereControlVIsNoPasting) {
    const X11Connection x11;
    // The length is given because the name holds two strings, each ended by a null: 5 + 1 + 5 + 1
    // = 12. Without it the view would end at the first null.
    constexpr std::string_view name("emacs\0Emacs\0", 12);
    xcb_change_property(x11, XCB_PROP_MODE_REPLACE, xcb_window_t(window.winId()), XCB_ATOM_WM_CLASS, XCB_ATOM_STRING, 8,
                        name.size(), name.data());
    x11.sync();
    input->paste("text");
    EXPECT_EQ(window.take(), "+Shift +Ins -Ins -Shift");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "text");
    // Shift and Insert paste the selection in some programs and the clipboard in others, so the
    // text has to be in both.
    EXPECT_EQ(QGuiApplication::clipboard()->text(QClipboard::Selection), "text");
}

TEST_F(InputEventsTest, WritesInATerminalThatHasNoKeysForTheClipboard) {
    QTemporaryFile written, itsWindow;
    ASSERT_TRUE(written.open() && itsWindow.open());
    QProcess terminal;
    // The shell gets the first file as $0 and the second as $1. It prints a word to select, writes
    // the number of its window, and then stores the one line that is typed.
    terminal.start("env", {"LC_ALL=C.UTF-8", "xterm", "-e", "sh", "-c",
                           R"(printf selected; echo $WINDOWID >"$1"; head -n 1 >"$0")", written.fileName(),
                           itsWindow.fileName()});
    // Another window than ours may be in front before the terminal is.
    ASSERT_TRUE(waitUntil([&] { return itsWindow.size() > 0; }));
    const uint terminalWindow = itsWindow.readAll().trimmed().toUInt();
    ASSERT_TRUE(waitUntil([&] { return input->frontWindow() == terminalWindow; }));
    const QString place = QString::number(terminalWindow);
    // A double click inside the first line selects the word there, which offers it as the
    // selection.
    QProcess::execute("xdotool", {"mousemove", "--window", place, "20", "8", "click", "--repeat", "2", "1"});
    ASSERT_TRUE(waitUntil([] { return QGuiApplication::clipboard()->text(QClipboard::Selection) == "selected"; }));
    press({KeyCodes::Command, C});
    press({KeyCodes::Command, *KeyCodes::of('V')});
    input->paste(" pasted ");
    input->typeText(manyForeign());
    press({KeyCodes::Return});
    EXPECT_TRUE(waitUntil([&] { return terminal.state() == QProcess::NotRunning; }));
    // The copied word comes first, then " pasted " and the characters. Enter completes the line,
    // on which `head`, the shell and the terminal end.
    EXPECT_EQ(QString::fromUtf8(written.readAll()), QString("selected pasted " + manyForeign() + '\n'));
}
