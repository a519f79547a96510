/*
 * Hands wheel turns to a MouseScrollSmoother through a fake filter and checks which ones it lets
 * pass and which it replaces with pixel scrolling. The answer true leaves a turn to the system,
 * false swallows it. Smooth steps appear in the input record as the test clock advances.
 */
#include "Input/MouseScrollSmoother.h"
#include "Input/TouchGestures.h"
#include "InputTest.h"
#include "support/TestPermissions.h"
#include "support/TestRunningApplications.h"

struct TestWheelFilter : WheelFilter {
    // Empty until start() has been called, so the tests also use it to tell whether the smoother
    // is running.
    std::function<bool(const WheelTurn &)> passes;

    bool start(std::function<bool(const WheelTurn &)> asked) override {
        passes = asked;
        return true;
    }
};

class MouseScrollSmootherTest : public InputTest {
protected:
    TestPermissions permissions;
    TestRunningApplications applications;
    TestWheelFilter wheel;
    MouseScrollSmoother smoother{permissions, applications, &wheel, input, clock, main};
};

TEST_F(MouseScrollSmootherTest, TurnsNotchesIntoSmoothScrolling) {
    clock.advance(1min);
    smoother.start();
    EXPECT_FALSE(wheel.passes({.lines = -1}));
    clock.advance(5s);
    const QString scrolled = input.take();
    int sum = 0;
    for (const QString &step : scrolled.split("pixels ", Qt::SkipEmptyParts))
        sum += step.section(',', 0, 0).toInt();
    // One line down should add up to -50.4 pixels; the margin of 3 leaves room for steps rounded
    // to whole pixels.
    EXPECT_NEAR(sum, -28 * 1.8, 3);
    EXPECT_TRUE(scrolled.endsWith("pixels 0,0 end"));
}

TEST_F(MouseScrollSmootherTest, LeavesAloneWhatIsNoOrdinaryWheel) {
    smoother.start();
    for (const WheelTurn &turn : {WheelTurn{.lines = 1, .isContinuous = true}, WheelTurn{.lines = 0, .points = 0.4},
                                  WheelTurn{.lines = 1, .momentum = ScrollMomentumPhase::begin},
                                  WheelTurn{.lines = 1, .tag = TouchGestures::wheelZoomTag}})
        EXPECT_TRUE(wheel.passes(turn));

    // A program is known by its name or its identifier, and "Mayan" shows that a longer word
    // beginning with a known one is no match.
    const struct {
        const char *name, *identifier;
        bool isThreeD;
    } cases[] = {{"Blender", "blender", true},
                 {"Fusion 360", "", true},
                 {"Program", "com.autodesk.maya.2024", true},
                 {"Mayan", "org.mayan", false}};
    for (const auto &[name, identifier, isThreeD] : cases) {
        applications.set({{.name = name, .identifier = identifier}}, 0);
        settle();
        EXPECT_EQ(wheel.passes({.lines = 1}), isThreeD) << name;
    }
}

TEST_F(MouseScrollSmootherTest, StartsOnceItMay) {
    permissions.granted = false;
    smoother.start();
    // A start without permission leaves the filter alone, and the same object can be started again
    // later.
    EXPECT_FALSE(wheel.passes);
    permissions.granted = true;
    smoother.start();
    EXPECT_TRUE(wheel.passes);

    log.take();
    MouseScrollSmoother(permissions, applications, nullptr, input, clock, main).start();
    EXPECT_EQ(log.take().size(), 1);
}
