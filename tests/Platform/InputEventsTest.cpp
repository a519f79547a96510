#include "Platform/Input/InputEvents.h"
#include "Base/KeyCodes.h"
#include "Base/MainQueue.h"
#include "Base/SerialQueue.h"
#include "Base/SystemClock.h"
#include "Platform/Input/X11Keyboard.h"
#include "support/RecordingWindow.h"
#include "support/TestDesktopActions.h"

#include <gmock/gmock.h>

#include <QProcess>

class InputEventsTest : public testing::Test {
protected:
    static bool isDown(xkb_keysym_t symbol) {
        const X11Connection x11;
        const xcb_keycode_t code = X11Layout(x11).keys.value(symbol).code;
        return x11.answer(xcb_query_keymap_reply, xcb_query_keymap(x11))->keys[code / 8] & 1 << code % 8;
    }
    static void setLayout(const QString &layout) { QProcess::execute("setxkbmap", {layout}); }

    RecordingWindow window;
    TestDesktopActions desktop;
    SystemClock clock;
    MainQueue main;
    SerialQueue worker{"worker"};
    std::unique_ptr<InputEvents> input = InputEvents::create(desktop, clock, main, worker);
};

constexpr quint16 C = *KeyCodes::of('C'), F = *KeyCodes::of('F'), M = *KeyCodes::of('M'), Q = *KeyCodes::of('Q'),
                  Three = *KeyCodes::of('3');

TEST_F(InputEventsTest, PressesWhatAShortcutMeansHere) {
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
        for (const quint16 key : keys)
            input->postKey(key, true);
        for (auto key = keys.rbegin(); key != keys.rend(); ++key)
            input->postKey(*key, false);
        EXPECT_EQ(window.take(), arrives);
        EXPECT_EQ(desktop.take(), asked);
    }
}

TEST_F(InputEventsTest, PressesAKeyWithTheModifiersGiven) {
    for (const bool down : {true, false})
        input->postKey(C, down, Modifier::Command);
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
    EXPECT_TRUE(isDown(XKB_KEY_Alt_L));
    input->postKey(KeyCodes::Command, false);
    EXPECT_FALSE(isDown(XKB_KEY_Alt_L));
}

TEST_F(InputEventsTest, HoldsModifiersForClicksAndTheWheel) {
    input->movePointer({300, 200});
    input->postKey(KeyCodes::Shift, true);
    EXPECT_EQ(window.take(), "move 300,200");
    input->postButton(MouseButton::Left, true);
    input->movePointer({310, 200});
    input->postButton(MouseButton::Left, false);
    input->postScroll({.unit = ScrollEvent::Lines, .vertical = -2});
    input->postKey(KeyCodes::Shift, false);
    EXPECT_EQ(window.take(), "+Shift +1 move 310,200 -1 wheel 0,-120 wheel 0,-120 -Shift");

    input->postKey(KeyCodes::Command, true);
    input->pressModifiers();
    EXPECT_EQ(window.take(), "+Control");
}

TEST_F(InputEventsTest, TurnsPixelsIntoStepsOfTheWheelWithoutLosingAny) {
    input->movePointer({300, 200});
    window.take();
    for (int event = 0; event < 50; ++event)
        input->postScroll({.vertical = 3, .horizontal = -1});
    EXPECT_EQ(window.take(), "wheel 0,120 wheel 0,120 wheel 0,120 wheel -120,0");
}

TEST_F(InputEventsTest, LetsGoOfEverything) {
    input->postKey(KeyCodes::Shift, true);
    input->postKey(C, true);
    input->postButton(MouseButton::Right, true);
    window.take();
    input->releaseAll();
    EXPECT_THAT(window.take().split(' '), testing::UnorderedElementsAre("-Shift", "-C", "-2"));
    EXPECT_FALSE(isDown(XKB_KEY_Shift_L));
    EXPECT_FALSE(isDown(XKB_KEY_c));

    input->postKey(C, true);
    input->postButton(MouseButton::Left, true);
    EXPECT_EQ(window.take(), "") << "too late";
}

TEST_F(InputEventsTest, KnowsWhereThePointerIsAndTheDisplaysAre) {
    input->movePointer({17, 4});
    EXPECT_EQ(input->pointerPosition(), QPoint(17, 4));
    EXPECT_EQ(input->displays(), QList<QRect>({QRect(0, 0, 1920, 1200)}));
}

TEST_F(InputEventsTest, TypesTheCharactersOfATextWhateverTheLayout) {
    QString manyForeign;
    for (char16_t character = u'一'; character < u'一' + 60; ++character)
        manyForeign += character;
    for (const char *layout : {"us", "de", "us,ru"}) {
        setLayout(layout);
        for (const QString text : {"Hello, World! \t1+1=2", "Zoë façade €5 – “naïve” Привет 你好 😀", "a\nb"}) {
            input->typeText(text);
            EXPECT_EQ(window.takeText(), QString(text).replace('\n', '\r')) << layout;
        }
    }
    SerialQueue typist("typist"); // while the window reads
    typist.post([&] { input->typeText(manyForeign); });
    EXPECT_EQ(window.takeText(), manyForeign);
    setLayout("us");
}

TEST_F(InputEventsTest, TypesAsWrittenWhileModifiersAreDown) {
    for (const bool down : {true, false})
        input->postKey(KeyCodes::CapsLock, down);
    input->postKey(KeyCodes::Command, true);
    input->pressModifiers();
    input->typeText("aBé");
    EXPECT_EQ(window.takeText(), "aBé");
    EXPECT_TRUE(isDown(XKB_KEY_Control_L));
    input->postKey(KeyCodes::Command, false);
    for (const bool down : {true, false})
        input->postKey(*KeyCodes::of('X'), down);
    EXPECT_EQ(window.takeText(), "X") << "Caps Lock is on again";
    for (const bool down : {true, false})
        input->postKey(KeyCodes::CapsLock, down);
}
