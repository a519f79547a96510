/*
 * Lets one mark renew in the middle of another's renewal, over one database and one file, and
 * checks that the last delivery counts as the latest and an earlier copy of the database doesn't.
 */
#include "Hub/DeliveryMark.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

namespace {

// Lets something happen while somebody looks at it.
struct SlowClock : TestClock {
    // The callback is swapped out before it runs, so a look at the clock from inside it doesn't
    // start it again.
    QDateTime now() const override { return std::exchange(meanwhile, [] {})(), TestClock::now(); }
    mutable std::function<void()> meanwhile = [] {};
};

} // namespace

TEST(DeliveryMark, OfTwoDeliveriesAtOnceEachHasATimeOfItsOwn) {
    const TestDatabase file;
    const CapturedLog log;
    const QString backup = file.path + "-backup", mark = file.folder.filePath("last-delivery");
    SlowClock clock;
    DBCentralManager db(file.path);
    DeliveryMark device(db, clock, mark), computer(db, clock, mark);
    device.renew();
    clock.meanwhile = [&] {
        computer.renew();
        // The copy holds the database as computer.renew() left it, before the device finishes its
        // own renewal.
        EXPECT_TRUE(db.run("VACUUM INTO ?;", backup));
    };
    device.renew();
    EXPECT_TRUE(device.isLatest());
    DBCentralManager formerDb(backup);
    EXPECT_FALSE(DeliveryMark(formerDb, clock, mark).isLatest());
}
