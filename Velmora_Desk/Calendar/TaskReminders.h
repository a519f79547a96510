#pragma once

#include "Models/Calendar.h"

class TaskList;

// Puts the device's tasks on the desktop's task list, each as a new one and with the highest priority. One without a
// day and a time is left out. On the main thread; returns at once.
void createReminders(TaskList &list, const QList<TaskDetail> &tasks);
