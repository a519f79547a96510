#pragma once

#include <QDateTime>
#include <QList>

#include <functional>
#include <memory>

// The desktop's default list of things to do. On the main thread.
class TaskList {
public:
    struct Task {
        QString title;
        QDate dueDate;
        QTime dueTime;    // by the clock on the wall, to the minute
        int priority = 0; // from 1, the highest, to 9; 0 is none
    };
    using Done = std::function<void(const QString &error)>;

    // The real one.
    static std::unique_ptr<TaskList> create();

    virtual ~TaskList() = default;

    // Adds all of the tasks or none. Returns at once.
    virtual void add(const QList<Task> &tasks, Done done) = 0;
};
