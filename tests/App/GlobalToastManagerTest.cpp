/*
 * Moves a test clock by hand and judges the toasts by the application's top-level windows: whether
 * there is one, how wide it is and how long it stays. The lock state of the session decides
 * whether a message appears now or later.
 */
#include "App/GlobalToastManager.h"
#include "Base/MainQueue.h"
#include "Platform/Session/SleepAndLock.h"
#include "support/TestClock.h"

#include <QGuiApplication>
#include <QWindow>

#include <gtest/gtest.h>

namespace {

QWindow *toast() { return QGuiApplication::topLevelWindows().value(0); }

} // namespace

TEST(GlobalToastManagerTest, ANewMessageTakesThePlaceOfTheLastForTwoSecondsOfItsOwn) {
    TestClock clock;
    MainQueue main;
    const SleepAndLock screen;
    GlobalToastManager toasts(clock, main, screen);
    toasts.show("");
    EXPECT_EQ(toast(), nullptr);

    toasts.show("Failed");
    const int width = toast()->width();
    clock.advance(1900ms);
    toasts.show(QString("A message that is longer than any screen is wide. ").repeated(20));
    ASSERT_EQ(QGuiApplication::topLevelWindows().size(), 1);
    EXPECT_GT(toast()->width(), width);
    EXPECT_LE(toast()->width(), 700);
    EXPECT_EQ(toast()->mask().boundingRect(), QRect(QPoint(), toast()->size())) << "with all of its outline";
    clock.advance(1900ms);
    // This is 3.8 s after the first message but 1.9 s after the second, so the first one's time
    // must not close it.
    EXPECT_TRUE(toast() && toast()->isVisible());
    clock.advance(300ms);
    EXPECT_EQ(toast(), nullptr);
}

TEST(GlobalToastManagerTest, AMessageWaitsUntilTheScreenIsUnlocked) {
    TestClock clock;
    MainQueue main;
    SleepAndLock screen;
    GlobalToastManager toasts(clock, main, screen);
    screen.setLocked(true);
    toasts.show("Lost");
    clock.advance(1min);
    EXPECT_EQ(toast(), nullptr);
    // The first unlocking shows the waiting message, the second nothing, as it has been shown.
    for (const bool isThere : {true, false}) {
        screen.setLocked(false);
        EXPECT_EQ(toast() != nullptr, isThere);
        clock.advance(3s);
        screen.setLocked(true);
    }
}
