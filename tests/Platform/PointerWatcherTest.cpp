/*
 * Checks that the watcher reports left clicks all the time, but a move just once after it was
 * asked for. Real pointer input comes from xdotool, and the counters are raised through the main
 * queue.
 */
#include "Platform/Input/PointerWatcher.h"
#include "Base/MainQueue.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QProcess>

TEST(PointerWatcher, SeesLeftClicksAndTheNextMove) {
    const auto watcher = PointerWatcher::create();
    MainQueue main;
    int clicks = 0, moves = 0;
    const Subscription click = watcher->leftClicks.add(main, [&] { ++clicks; });
    const Subscription move = watcher->moves.add(main, [&] { ++moves; });
    const auto use = [](const QString &arguments) { QProcess::execute("xdotool", arguments.split(' ')); };

    // The right click goes first, so a count of one shows that it was left out.
    use("mousemove 100 100 click 3 click 1");
    EXPECT_TRUE(waitUntil([&] { return clicks == 1; }));
    use("mousemove 200 200 click 1");
    EXPECT_TRUE(waitUntil([&] { return clicks == 2; }));
    EXPECT_EQ(moves, 0);

    watcher->awaitMove();
    use("mousemove_relative 5 5 mousemove_relative 6 6 click 1");
    // The click was sent after both moves, so once it has arrived the moves are through as well,
    // and one of the two was counted.
    EXPECT_TRUE(waitUntil([&] { return clicks == 3; }));
    EXPECT_EQ(moves, 1);
}
