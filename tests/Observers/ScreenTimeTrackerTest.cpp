#include "Observers/ScreenTimeTracker.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

namespace {

struct TestIdleTime : IdleTime {
    std::atomic<Clock::Duration> time{Clock::Duration(0)};

    Clock::Duration get() const override { return time; }
};

} // namespace

class ScreenTimeTrackerTest : public testing::Test {
protected:
    ScreenTimeTrackerTest() {
        tracker.start();
        tracker.start();
        log.take();
    }

    // The seconds of each hour of a day, such as "9: 60".
    QStringList stored(const QString &date) {
        QStringList hours;
        for (const auto &hour : table.dayReport(date).value().hourly_data.value_or(QList<ScreenTimeHourResponseItem>()))
            hours += QString("%1: %2").arg(hour.hour_slot).arg(hour.active_seconds);
        return hours;
    }

    TestDatabase file;
    CapturedLog log;
    TestClock clock{QDateTime(QDate(2026, 3, 14), QTime(22, 59, 30))};
    TestIdleTime idle;
    DBCentralManager db{file.path};
    ScreenTimeDBManager table{db};
    ScreenTimeTracker tracker{clock, idle, table};
};

TEST_F(ScreenTimeTrackerTest, StoresWholeMinutesInTheHourInWhichTheyAreFull) {
    clock.advance(59s);
    EXPECT_EQ(stored("2026-03-14"), QStringList());
    clock.advance(1s);
    EXPECT_EQ(stored("2026-03-14"), QStringList({"23: 60"}));
    EXPECT_EQ(log.take(), QList<QByteArray>({"[ScreenTime] Saved 60s for 2026-03-14 hour 23"}));
    clock.advance(1h);
    EXPECT_EQ(stored("2026-03-14"), QStringList({"23: 3600"}));
    EXPECT_EQ(stored("2026-03-15"), QStringList({"0: 60"}));
}

TEST_F(ScreenTimeTrackerTest, PausesWhileNobodyIsThere) {
    clock.advance(30s);
    idle.time = 5min + 1ms;
    clock.advance(10min);
    idle.time = 5min;
    clock.advance(29s);
    EXPECT_EQ(stored("2026-03-14"), QStringList());
    clock.advance(1s);
    EXPECT_EQ(stored("2026-03-14"), QStringList({"23: 60"}));
}

TEST_F(ScreenTimeTrackerTest, KeepsWhatCouldNotBeStored) {
    db.run("DROP TABLE ScreenTime;");
    clock.advance(70s);
    EXPECT_EQ(log.take(), QList<QByteArray>());
    table.createTable();
    clock.advance(1s);
    EXPECT_EQ(stored("2026-03-14"), QStringList({"23: 71"}));
}
