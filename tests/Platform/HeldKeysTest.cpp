/*
 * Checks that a held key reaches a window as one press, however often the server repeats it.
 */
#include "Platform/Input/HeldKeys.h"

#include "support/RecordingWindow.h"

#include <gtest/gtest.h>

#include <QProcess>

TEST(HeldKeys, ArePressedOnce) {
    struct : RecordingWindow {
        // Qt marks the repeats, so they are counted apart from real presses.
        void keyPressEvent(QKeyEvent *event) override { ++(event->isAutoRepeat() ? repeats : presses); }
        int presses = 0, repeats = 0;
    } window;
    const HeldKeys heldKeys;
    const X11Connection x11;
    // Repeating has to be on, or the wait for 30 repeats would never succeed.
    const uint32_t on = XCB_AUTO_REPEAT_MODE_ON;
    xcb_change_keyboard_control(x11, XCB_KB_AUTO_REPEAT_MODE, &on);
    x11.sync();
    QProcess::execute("xdotool", {"keydown", "Return"});
    EXPECT_TRUE(waitUntil([&] { return window.repeats >= 30; }));
    QProcess::execute("xdotool", {"keyup", "Return"});
    window.take();
    EXPECT_EQ(window.presses, 1);
}
