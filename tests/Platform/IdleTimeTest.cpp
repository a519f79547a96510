#include "Platform/Input/IdleTime.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QElapsedTimer>
#include <QProcess>

TEST(IdleTime, BeginsAnewWithEveryTouch) {
    const auto idle = IdleTime::create();
    ASSERT_TRUE(waitUntil([&] { return idle->get() >= 300ms; }));
    QElapsedTimer sinceBefore;
    sinceBefore.start();
    QProcess::execute("xdotool", {"mousemove_relative", "5", "5"});
    const Clock::Duration afterTheTouch = idle->get();
    EXPECT_LT(afterTheTouch, sinceBefore.elapsed() * 1ms + 100ms);
}
