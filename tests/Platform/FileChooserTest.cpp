/*
 * Checks that a chooser whose portal vanished without an answer isn't stuck with a dialog that no
 * longer exists.
 */
#include "Platform/Files/FileChooser.h"
#include "support/TestClock.h"
#include "support/TestFilePortal.h"

#include <gtest/gtest.h>

TEST(FileChooser, OpensAgainWhenThePortalHasCrashedWithItsDialog) {
    FileChooser chooser;
    bool isChosen = false;
    QObject::connect(&chooser, &FileChooser::chosen, [&] { isChosen = true; });
    {
        TestFilePortal portal({"/a.png"});
        portal.choosesAtOnce = false;
        chooser.open("Pictures", "Pictures", {"image/png"});
        ASSERT_TRUE(waitUntil([&] { return portal.questions == 1; }));
    }
    const TestFilePortal portal({"/a.png"});
    // Opens repeatedly, since a call may still come before the chooser has noticed that the first
    // portal is gone.
    EXPECT_TRUE(waitUntil([&] {
        chooser.open("Pictures", "Pictures", {"image/png"});
        return isChosen;
    }));
}
