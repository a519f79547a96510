/*
 * Feeds swipes and pinches to the gesture code and moves a test clock to see what scrolling
 * follows. A push scrolls by pixels and coasts on with time, a zoom becomes wheel lines with cmd
 * held, and a value marked WHEEL becomes plain wheel lines without waiting for the clock. Gestures
 * that are no scrolling go to a callback, which notes their names in triggered.
 */
#include "Input/TouchGestures.h"
#include "InputTest.h"

class TouchGesturesTest : public InputTest {
protected:
    void make(const QByteArray &gesture, const QByteArray &value) {
        receive(R"({"method":"any","dataType":"SwipeAndTapData","keyDetails":{"id":1,"name":")" + gesture +
                R"(","windows":"","macKey":")" + value + "\"}}");
    }

    QStringList triggered;
    TouchGestures gestures{hub, clock, main, input,
                           [this](const ShortcutsKeyData &gesture) { triggered += gesture.keyDetails.name; }};
};

TEST_F(TouchGesturesTest, ScrollsOnAfterAPushAndComesToRest) {
    clock.advance(1min);
    make("Scroll Vertical", "20");
    clock.advance(10s);
    // A piece reads like "12,0 began": the pixels stand before the comma and the phase after the
    // first space.
    const QStringList steps = input.take().split("pixels ", Qt::SkipEmptyParts);
    int sum = 0, last = 1000;
    QStringList phases;
    for (const QString &step : steps) {
        const int pixels = step.section(',', 0, 0).toInt();
        EXPECT_LE(pixels, last + 1) << "it only slows down, but for whole pixels";
        EXPECT_GE(pixels, 0);
        last = pixels;
        sum += pixels;
        // A phase is noted only when it differs from the one before, so a long run of "continue"
        // counts once.
        if (const QString phase = step.section(' ', 1, 1); phases.isEmpty() || phases.constLast() != phase)
            phases += phase;
    }
    EXPECT_NEAR(sum, 20 * 3.2, 3);
    // The push itself has the first two phases and the coasting the other three.
    EXPECT_EQ(phases, QStringList({"began", "changed", "begin", "continue", "end"}));
}

TEST_F(TouchGesturesTest, ScrollsSidewaysAndAlwaysComesToRest) {
    // The pushes go from 0.7 to 28, so that weak and strong ones alike must close with a step of
    // zero pixels; a program would otherwise wait for the end of the gesture.
    for (int push = 1; push <= 40; ++push) {
        clock.advance(10s);
        make("Scroll Horizontal", QByteArray::number(push * 0.7));
        clock.advance(3s);
        EXPECT_THAT(input.take().toStdString(), testing::MatchesRegex(".*pixels 0,0 (ended|end)")) << push;
    }
}

TEST_F(TouchGesturesTest, OpensANewGestureWhenPushedWhileCoasting) {
    make("Scroll Vertical", "20");
    clock.advance(150ms);
    EXPECT_TRUE(input.take().endsWith("continue"));
    make("Scroll Vertical", "20");
    clock.advance(9ms);
    EXPECT_TRUE(input.take().endsWith("began"));
}

TEST_F(TouchGesturesTest, ZoomsAtAPaceThatProgramsCanFollow) {
    make("Zoom", "Zooming In:1.0");
    clock.advance(5s);
    EXPECT_EQ(input.take().count("lines 1,0:cmd"), 9);
    make("Zoom", "Zooming Out:0.05");
    clock.advance(5s);
    // 0.05 is too little for a single line.
    EXPECT_EQ(input.take(), "");
    make("Zoom", "Zooming Out:100000");
    clock.advance(1s);
    // A huge value is held to 20 lines in a second, and what is left of it is capped too: after
    // ten more seconds nothing comes.
    EXPECT_EQ(input.take().count("lines -1,0:cmd"), 20);
    clock.advance(10s);
    input.take();
    clock.advance(60s);
    EXPECT_EQ(input.take(), "");
}

TEST_F(TouchGesturesTest, ZoomsWithTheWheelWhereTheDeviceSaysSo) {
    make("Scroll Vertical", "WHEEL:9");
    make("Scroll Vertical", "WHEEL:2");
    make("Scroll Vertical", "WHEEL:-200");
    // 9 alone gives no line, but it is kept, and with the 2 it makes one. The -200 is cut to five
    // lines.
    EXPECT_EQ(input.take(), "lines 1,0 lines -5,0");
    make("Scroll Vertical", "WHEEL:9");
    // A new scroll drops what was kept; without that, 9 and 9 would add up to a line.
    make("Scroll Begin", "");
    make("Scroll Vertical", "WHEEL:9");
    EXPECT_EQ(input.take(), "");
}

TEST_F(TouchGesturesTest, IgnoresWhatIsNoNumberAndPassesOnWhatIsNoScrolling) {
    // "-1e30" is a number, but far out of range, and is ignored like the rest; so are a leading
    // space and a trailing unit.
    for (const char *value : {"nan", "inf", "-1e30", "", " 3", "WHEEL:nan", "3px"}) {
        make("Scroll Vertical", value);
        make("Scroll Horizontal", value);
        make("Zoom", "Zooming In:" + QByteArray(value).replace("WHEEL:", ""));
    }
    make("Audio1x1Widget", "");
    clock.advance(1s);
    EXPECT_EQ(input.take(), "");
    EXPECT_EQ(triggered, QStringList("Audio1x1Widget"));
}
