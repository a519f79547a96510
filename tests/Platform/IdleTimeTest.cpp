#include "Platform/Input/IdleTime.h"

#include <gtest/gtest.h>

#include <QProcess>
#include <QThread>

TEST(IdleTime, BeginsAnewWithEveryTouch) {
    const auto idle = IdleTime::create();
    QThread::msleep(300);
    EXPECT_GE(idle->get(), 300ms);
    QProcess::execute("xdotool", {"mousemove_relative", "5", "5"});
    EXPECT_LT(idle->get(), 300ms);
}
