#include "Base/MainQueue.h"

#include <QThread>

void MainQueue::post(Job job) {
    {
        const std::lock_guard lock(mutex);
        jobs.push_back(watched(*this, std::move(job)));
    }
    QMetaObject::invokeMethod(this, "runNext", Qt::QueuedConnection);
}

bool MainQueue::isCurrent() const { return QThread::currentThread() == thread(); }

// One event for each job, so that the next ones go on in order even while a job runs an event loop of its own.
void MainQueue::runNext() {
    Job job;
    {
        const std::lock_guard lock(mutex);
        job = std::move(jobs.front());
        jobs.pop_front();
    }
    job();
}
