#include "Calendar/TaskReminders.h"

#include "Base/Log.h"
#include "Calendar/CalendarEvent.h"
#include "Platform/Programs/TaskList.h"

namespace {

constexpr int highestPriority = 1;

QTime readTime(const QString &text) {
    const QTime withSeconds = QTime::fromString(text, "HH:mm:ss");
    return withSeconds.isValid() ? QTime(withSeconds.hour(), withSeconds.minute()) : QTime::fromString(text, "HH:mm");
}

} // namespace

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
    list.add(reminders, [reminders](const QString &error) {
        if (!error.isEmpty())
            return logLine("❌ Failed to save reminder: ", error);
        for (const TaskList::Task &reminder : reminders)
            logLine("✅ Reminder added: ", loggableTitle(reminder.title));
    });
}
