/*
 * Sends MouseData messages as JSON to a MouseDataHandler and compares the recorded pointer, button
 * and modifier events with expected text. The pointer position, held buttons and earlier moves
 * last from one call of after() to the next within a test, so the order of the expectations
 * matters.
 */
#include "Input/MouseDataHandler.h"
#include "InputTest.h"

class MouseDataHandlerTest : public InputTest {
protected:
    QString after(std::initializer_list<const char *> actions) {
        for (const char *action : actions)
            receive(R"({"method":"move","dataType":"MouseData","action":")" + QByteArray(action) + "\"}");
        return input.take();
    }

    MouseDataHandler mouse{hub, clock, input};
};

TEST_F(MouseDataHandlerTest, HoldsButtonsAndModifiersUntilTheNextHoldOrUp) {
    // A new hold first lets go of the old one, a repeated name counts once, and an unknown or
    // empty button name presses no button. Releases run in reverse order of the presses, with the
    // button before its modifiers.
    const struct {
        std::initializer_list<const char *> actions;
        const char *expected;
    } cases[] = {
        {{"DRAG_DOWN:LEFT:SHIFT", "RIGHT_UP"}, "+56 modifiers +left -left -56"},
        {{"DRAG_DOWN:LEFT", "DRAG_DOWN:LEFT", "DRAG_UP"}, "+left -left +left -left"},
        {{"LEFT_DOWN:CMD+WIN+ctrl", "LEFT_UP"}, "+55 +59 modifiers +left -left -59 -55"},
        {{"MIDDLE_DOWN", "MIDDLE_UP", "MIDDLE_UP"}, "+middle -middle"},
        {{"DRAG_DOWN:LEFT + RIGHT + LEFT + NONE", "DRAG_UP"}, "+left +right -right -left"},
        {{"DRAG_DOWN::CMD", "DRAG_UP"}, ""},
        {{"DRAG_DOWN: :ALT", "DRAG_UP"}, "+58 modifiers -58"},
        {{"left_DOWN", "CLICK", ""}, ""},
    };
    for (const auto &[actions, expected] : cases)
        EXPECT_EQ(after(actions), expected);
}

TEST_F(MouseDataHandlerTest, EvensOutMoves) {
    // The results fit a mean of up to three latest moves: x grows by 9, 9/2, 9/3 and 3/3, giving
    // 109, 113.5, 116.5 and 117.5 before rounding.
    EXPECT_EQ(after({"MOVE:9,0", "MOVE:0,-3", "MOVE:0.0,+1.5", "MOVE:3,0"}),
              "move 109,100 move 114,99 move 117,98 move 118,98");
    // After this pause the earlier moves no longer count, so the next one goes its full 1000
    // pixels.
    clock.advance(251ms);
    input.position = QPoint(500, 500); // by hand
    EXPECT_EQ(after({"MOVE:1e3,0"}), "move 1500,500");
    EXPECT_EQ(after({"MOVE:1000,-5000"}), "move 1919,0");
}

TEST_F(MouseDataHandlerTest, DragsByTheExactSumOfTheMoves) {
    input.screens = {QRect(0, 0, 1920, 1080), QRect(-800, 0, 800, 600)};
    // Fractions add up without smoothing: four times 0.25 is one pixel, and nothing is sent before
    // the sum reaches another pixel.
    EXPECT_EQ(after({"DRAG_DOWN:LEFT", "MOVE:0.25,0", "MOVE:0.25,0", "MOVE:0.25,0", "MOVE:0.25,-2.5", "MOVE:0,-0.5"}),
              "+left move 101,98 move 101,97");
    EXPECT_EQ(after({"MOVE:-5000,0"}), "move -800,97");
}

TEST_F(MouseDataHandlerTest, IgnoresMovesThatAreNone) {
    EXPECT_EQ(after({"MOVE:1,2,3", "MOVE: 1,2", "MOVE:1", "MOVE:nan,1", "MOVE:inf,1", "MOVE:1e30,1", "MOVE:1x,1"}), "");
}

TEST_F(MouseDataHandlerTest, LetsGoWhenTheDeviceGoes) {
    hub.setReceiverActive(ReceiverType::usb, true);
    EXPECT_EQ(after({"LEFT_DOWN:CMD"}), "+55 modifiers +left");
    disconnect();
    EXPECT_EQ(input.take(), "-left -55");
}
