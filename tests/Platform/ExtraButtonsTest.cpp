/*
 * Presses mouse buttons through the X server's test extension while the extra buttons are taken
 * and after they are given back. A window records what programs still receive, and the handler
 * records what was kept from them.
 */
#include "Platform/Input/ExtraButtons.h"
#include "Platform/X11Connection.h"
#include "support/RecordingWindow.h"

#include <gtest/gtest.h>

#include <xcb/xtest.h>

TEST(ExtraButtons, AreTakenFromProgramsAndGivenBack) {
    RecordingWindow window;
    const X11Connection x11;
    const auto press = [&](int button) {
        for (const auto type : {XCB_BUTTON_PRESS, XCB_BUTTON_RELEASE})
            xcb_test_fake_input(x11, type, button, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
        x11.sync();
        return window.take();
    };
    const auto extraButtons = ExtraButtons::create();
    QStringList heard;
    const ExtraButtons::Handler hear = [&](int button, bool down) {
        heard += (down ? "+" : "-") + QString::number(button);
    };

    // The second round shows that the buttons can be taken again after giveBack().
    for (int time = 0; time < 2; ++time) {
        ASSERT_TRUE(extraButtons->take(hear));
        EXPECT_EQ(press(8), "");
        EXPECT_EQ(press(9), "");
        EXPECT_TRUE(press(1).endsWith("+1 -1"));
        // The server's buttons 8 and 9 reach the handler as 3 and 4; button 1 isn't reported and
        // goes to the window.
        EXPECT_EQ(std::exchange(heard, {}), QStringList({"+3", "-3", "+4", "-4"}));

        EXPECT_FALSE(ExtraButtons::create()->take(hear)) << "another program has them";

        extraButtons->giveBack();
        EXPECT_EQ(press(8), "+8 -8");
    }
    EXPECT_EQ(heard, QStringList());
}
