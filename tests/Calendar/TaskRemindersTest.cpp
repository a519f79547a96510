/*
 * Turns rows of title, day and time into reminders and checks what reaches the task list and the
 * log.
 */
#include "Calendar/TaskReminders.h"

#include "support/CapturedLog.h"
#include "support/TestTaskList.h"

#include <gmock/gmock.h>

using namespace testing;

TEST(TaskRemindersTest, TakesTheTasksThatHaveADayAndATime) {
    CapturedLog log;
    TestTaskList list;
    createReminders(list, {{"Water", "2026-03-14", "09:26:53"},
                           {"No day", "", "09:26"},
                           {"No time", "2026-03-14", ""},
                           {"Feed", "2026-03-14", "09:26"}});
    // The 53 seconds of Water are dropped.
    const auto task = [](const char *title) { return FieldsAre(title, QDate(2026, 3, 14), QTime(9, 26), 1); };
    EXPECT_THAT(list.tasks, ElementsAre(task("Water"), task("Feed")));
    // Both refusals come before any reminder, though Water stands first: the whole list is read
    // before anything is added. Of a title only its length is logged, 5 for Water.
    EXPECT_THAT(log.take(),
                ElementsAre("❌ Invalid date format:  09:26", "❌ Invalid date format: 2026-03-14 ",
                            "✅ Reminder added: a title of 5 characters", "✅ Reminder added: a title of 4 characters"));

    list.error = "no such service";
    createReminders(list, {{"Water", "2026-03-14", "09:26"}});
    EXPECT_THAT(log.take(), ElementsAre("❌ Failed to save reminder: no such service"));
}
