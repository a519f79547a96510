/*
 * Takes the task list that the device sends, stores it in place of the old one and turns its tasks
 * into reminders on the desktop. The handler decodes the message and stores the tasks itself,
 * while the reminders are made by work posted to the main queue.
 */
#include "Calendar/TaskReminders.h"

#include "Base/Log.h"
#include "Calendar/CalendarEvent.h"
#include "Hub/DeviceSync.h"
#include "Platform/Programs/TaskList.h"

namespace {

constexpr int highestPriority = 1;

// Seconds are dropped, so "09:30:45" becomes 09:30. Text in neither form gives an invalid time,
// which `createReminders` checks.
QTime readTime(const QString &text) {
    const QTime withSeconds = QTime::fromString(text, "HH:mm:ss");
    return withSeconds.isValid() ? QTime(withSeconds.hour(), withSeconds.minute()) : QTime::fromString(text, "HH:mm");
}

bool store(const CalendarTaskDetails &user, Tables &tables) {
    // The insert runs only if the delete succeeded, and one result stands for both, which is why
    // the two log lines agree.
    const bool stored = tables.db.transaction([&] {
        return tables.calendarTasks.deleteAll() &&
               tables.calendarTasks.insertOrUpdateAll(user.userId, user.taskDetails);
    });
    logLine("##### CalendarTaskData --- deleteResult: ", stored);
    logLine("##### CalendarTaskData --- insertResult: ", stored);
    return stored;
}

} // namespace

void takeTasksFromDevice(DeviceSync &sync, Tables &tables, TaskList &list, Queue &main) {
    // The handler keeps references to `tables`, `list` and `main`, so all three must outlive its
    // registration.
    sync.onData("CalendarTaskData", [&](const Message &message) {
        const auto model = message.read<CalendarTaskDataModel>("❌ CalendarTaskData decode error: ");
        if (model && model->calendarTaskDetails.isEmpty())
            logLine("❌ No calendarTaskDetails found");
        // A message that can't be read or has no details changes neither the stored tasks nor the
        // reminders.
        if (!model || model->calendarTaskDetails.isEmpty())
            return true;
        const CalendarTaskDetails &user = model->calendarTaskDetails[0];
        // The tasks are copied into the posted work, as `model` is gone once the handler returns.
        // Reminders don't depend on whether storing succeeds.
        main.post([&list, tasks = user.taskDetails] { createReminders(list, tasks); });
        return store(user, tables);
    });
}

void createReminders(TaskList &list, const QList<TaskDetail> &tasks) {
    QList<TaskList::Task> reminders;
    for (const TaskDetail &task : tasks) {
        const TaskList::Task reminder{task.taskName, readDay(task.taskDate), readTime(task.taskTime), highestPriority};
        if (reminder.dueDate.isValid() && reminder.dueTime.isValid())
            reminders += reminder;
        else
            logLine("❌ Invalid date format: ", task.taskDate, " ", task.taskTime);
    }
    if (reminders.isEmpty())
        return;
    // The callback holds its own copy, since it may run after this function has returned. One
    // error speaks for the whole batch.
    list.add(reminders, [reminders](const QString &error) {
        if (!error.isEmpty())
            return logLine("❌ Failed to save reminder: ", error);
        for (const TaskList::Task &reminder : reminders)
            logLine("✅ Reminder added: ", loggableTitle(reminder.title));
    });
}
