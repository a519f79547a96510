#pragma once

#include "Platform/Programs/TaskList.h"

// Keeps what is added, or fails with `error` when it is set.
class TestTaskList : public TaskList {
public:
    void add(const QList<Task> &added, Done done) override {
        if (error.isEmpty())
            tasks += added;
        done(error);
    }

    QList<Task> tasks;
    QString error;
};
