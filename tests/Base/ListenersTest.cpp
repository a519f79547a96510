/*
 * Notifies listeners, once from another thread, and checks that their jobs wait for a turn of
 * their queue.
 */
#include "Base/Listeners.h"
#include "Base/MainQueue.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

TEST(Listeners, HearOfChangesOnTheirQueueUntilTheyLeave) {
    Listeners changes;
    MainQueue main;
    int stays = 0, leaves = 0;
    const Subscription staying = changes.add(main, [&] { ++stays; });
    Subscription leaving = changes.add(main, [&] { ++leaves; });
    std::thread([&] { changes.notify(); }).join();
    EXPECT_EQ(stays, 0);
    settle();
    changes.notify();
    // Its job is already waiting, but must not run any more: `leaves` keeps the 1 from the first
    // round.
    leaving.cancel();
    changes.notify();
    settle();
    EXPECT_EQ(stays, 2) << "what comes before the job has begun is one change";
    EXPECT_EQ(leaves, 1);
}
