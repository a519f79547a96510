#pragma once

#include "Base/Queue.h"

#include <QObject>

#include <deque>
#include <mutex>

// The main thread, as a queue: a job runs in a later turn of its event loop. Create it on the main thread.
class MainQueue : public QObject, public Queue {
    Q_OBJECT

public:
    void post(Job job) override;
    bool isCurrent() const override;

private:
    Q_INVOKABLE void runNext();

    std::mutex mutex;
    std::deque<Job> jobs;
};
