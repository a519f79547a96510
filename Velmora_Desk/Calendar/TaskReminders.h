#pragma once

#include "Models/Calendar.h"

class DeviceSync;
class Queue;
class TaskList;
struct Tables;

// From now on, stores the tasks that the device sends, and makes reminders of them.
void takeTasksFromDevice(DeviceSync &sync, Tables &tables, TaskList &list, Queue &main);

// Puts the device's tasks on the desktop's task list, each as a new one and with the highest priority. One without a
// day and a time is left out. On the main thread; returns at once.
void createReminders(TaskList &list, const QList<TaskDetail> &tasks);
