#include "Platform/Session/KeepAwake.h"
#include "support/TestClock.h"
#include "support/TestLoginManager.h"

#include <gtest/gtest.h>

#include <future>

TEST(KeepAwake, HoldsTheLoginManagersLockForAsLongAsItLives) {
    const TestLoginManager loginManager;
    auto asking = std::async([] { return std::optional<KeepAwake>(std::in_place, "Flashing", KeepAwake::ending); });
    ASSERT_TRUE(waitUntil([&] { return asking.wait_for(0s) == std::future_status::ready; }));
    std::optional<KeepAwake> awake = asking.get();
    EXPECT_TRUE(loginManager.isKeptAwake());
    EXPECT_TRUE(loginManager.heldUp.contains("shutdown") && loginManager.heldUp.contains("handle-lid-switch"));
    awake.reset();
    EXPECT_TRUE(waitUntil([&] { return !loginManager.isKeptAwake(); }));
}
