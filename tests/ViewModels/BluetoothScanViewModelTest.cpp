/*
 * Checks that an action scheduled during the final transition waits until two seconds have passed
 * since the transition began. The test clock is moved by hand, to one millisecond before the
 * moment and then onto it.
 */
#include "ViewModels/BluetoothScanViewModel.h"

#include "Base/MainQueue.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

class BluetoothScanViewModelTest : public testing::Test {
protected:
    BluetoothScanViewModelTest() { viewModel.resetPairingState(false); }

    CapturedLog log;
    TestClock clock;
    MainQueue main;
    BluetoothScanViewModel viewModel{clock, main};
    int actions = 0;
};

TEST_F(BluetoothScanViewModelTest, TheStageBeforeTheGreetingLastsTwoSecondsAtLeast) {
    // 500 ms are followed by a wait of 1500; after 3000 nothing is left to wait for.
    for (const auto &[late, rest] : {std::pair(500ms, 1500ms), std::pair(3000ms, 0ms)}) {
        actions = 0;
        viewModel.beginFinalTransition();
        clock.advance(late);
        viewModel.schedulePostBleAction([&] { ++actions; });
        if (rest > 0ms)
            clock.advance(rest - 1ms);
        // Even with no rest the action does not run inside the call that schedules it.
        EXPECT_EQ(actions, 0) << late.count();
        clock.advance(1ms);
        EXPECT_EQ(actions, 1) << late.count();
        EXPECT_FALSE(viewModel.showBlescanGif);
        EXPECT_FALSE(viewModel.isInFinalTransition);
    }
    // Without the stage, the action doesn't wait.
    viewModel.schedulePostBleAction([&] { ++actions; });
    EXPECT_EQ(actions, 2);
}
