#include "Platform/Session/SessionWatcher.h"
#include "support/TestClock.h"
#include "support/TestLoginManager.h"

#include <gtest/gtest.h>

TEST(SessionWatcher, FollowsSleepAndTheLockOfThisSession) {
    TestLoginManager manager(true);
    SleepAndLock state;
    const SessionWatcher watcher(state);
    EXPECT_TRUE(waitUntil([&] { return state.isSleepingOrLocked(); })) << "locked from the beginning";
    manager.setLocked(false);
    EXPECT_TRUE(waitUntil([&] { return !state.isSleepingOrLocked(); }));
    Q_EMIT manager.PrepareForSleep(true);
    EXPECT_TRUE(waitUntil([&] { return state.isSleepingOrLocked(); }));
    Q_EMIT manager.PrepareForSleep(false);
    EXPECT_TRUE(waitUntil([&] { return !state.isSleepingOrLocked(); }));
}
