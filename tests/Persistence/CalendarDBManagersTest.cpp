#include "Persistence/CalendarReminderDBManager.h"
#include "Persistence/CalendarTaskDBManager.h"
#include "support/CapturedLog.h"
#include "support/TestClock.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

class CalendarDBManagersTest : public testing::Test {
protected:
    QStringList taskNames() {
        return db.rows("SELECT userId || taskName FROM CalendarTasks;", [](const Row &row) { return row.text(0); });
    }
    QStringList overdueEvents() {
        QStringList events;
        for (const PendingSnoozeRecord &snooze : reminders.getOverdueSnoozes())
            events += snooze.eventId;
        return events;
    }

    TestDatabase file;
    CapturedLog log;
    TestClock clock;
    DBCentralManager db{file.path};
    CalendarTaskDBManager tasks{db};
    CalendarReminderDBManager reminders{db, clock};
};

TEST_F(CalendarDBManagersTest, ReplaceTheTasksOfOneUserOrNone) {
    EXPECT_TRUE(tasks.insertOrUpdateAll(1, {{"a"}, {"b"}}));
    EXPECT_TRUE(tasks.insertOrUpdateAll(2, {{"c"}}));
    ASSERT_TRUE(db.run("CREATE TRIGGER full BEFORE INSERT ON CalendarTasks WHEN NEW.taskName = 'bad' "
                       "BEGIN SELECT RAISE(ABORT, 'full'); END;"));
    log.take();
    EXPECT_FALSE(tasks.insertOrUpdateAll(1, {{"d"}, {"bad"}}));
    EXPECT_EQ(log.take(), QList<QByteArray>({"❌ insert step failed: full", "❌ insertOrUpdateAll failed"}));
    EXPECT_EQ(taskNames(), QStringList({"1a", "1b", "2c"}));
    EXPECT_TRUE(tasks.insertOrUpdateAll(1, {}));
    EXPECT_EQ(taskNames(), QStringList({"2c"}));
}

TEST_F(CalendarDBManagersTest, RememberRemindersOfTodayOnly) {
    for (const char *date : {"2026-03-13", "2026-03-14", "2026-03-15"}) {
        EXPECT_TRUE(reminders.markReminderSent(date, "event", "first"));
        EXPECT_TRUE(reminders.markReminderSent(date, "event", "second"));
        EXPECT_TRUE(reminders.saveSnooze({.eventId = date, .date = date, .snoozeFireAt = clock.now()}));
    }
    EXPECT_EQ(reminders.isReminderSent("2026-03-14", "other"), false);
    EXPECT_EQ(overdueEvents().size(), 3);
    log.take();

    reminders.deleteStaleRows();
    EXPECT_EQ(log.take(), QList<QByteArray>({"✅ deleteStaleRows (ReminderSent) succeeded",
                                             "✅ deleteStaleRows (PendingSnooze) succeeded"}));
    EXPECT_EQ(reminders.isReminderSent("2026-03-13", "event"), false);
    EXPECT_EQ(reminders.isReminderSent("2026-03-14", "event"), true);
    EXPECT_EQ(reminders.isReminderSent("2026-03-15", "event"), false);
    EXPECT_EQ(overdueEvents(), QStringList({"2026-03-14"}));
}

TEST_F(CalendarDBManagersTest, BringBackASnoozeWhenItsTimeHasCome) {
    const PendingSnoozeRecord snooze{"E1",    "Talk",       "09:30",
                                     "10:00", "2026-03-14", clock.now().toOffsetFromUtc(7200).addSecs(60)};
    EXPECT_TRUE(reminders.saveSnooze({.eventId = "E1", .date = "2026-03-14", .snoozeFireAt = clock.now()}));
    EXPECT_TRUE(reminders.saveSnooze(snooze));
    clock.advance(59s);
    EXPECT_TRUE(reminders.getOverdueSnoozes().isEmpty());
    clock.advance(1s);

    const auto overdue = reminders.getOverdueSnoozes();
    ASSERT_EQ(overdue.size(), 1);
    EXPECT_EQ(QStringList(
                  {overdue[0].eventId, overdue[0].summary, overdue[0].startTime, overdue[0].endTime, overdue[0].date}),
              QStringList({"E1", "Talk", "09:30", "10:00", "2026-03-14"}));
    EXPECT_EQ(overdue[0].snoozeFireAt, snooze.snoozeFireAt);
    EXPECT_TRUE(reminders.deleteSnooze("2026-03-14", "E1"));
    EXPECT_TRUE(reminders.deleteSnooze("2026-03-14", "E1"));
    EXPECT_TRUE(reminders.getOverdueSnoozes().isEmpty());
}

TEST_F(CalendarDBManagersTest, TakeAnUnreadableSnoozeTimeForNow) {
    ASSERT_TRUE(db.run("INSERT INTO PendingSnooze VALUES ('E1', '2026-03-14', '', '', '', '');"));
    EXPECT_EQ(reminders.getOverdueSnoozes().value(0).snoozeFireAt, clock.now());
}
