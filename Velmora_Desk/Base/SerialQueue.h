#pragma once

#include "Base/Queue.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

// A queue with a thread of its own, for work that must not hold up the main thread.
// Destroying it runs what is still posted and ends the thread, so declare it last in its owner: its jobs then never
// meet a half-destroyed one.
class SerialQueue : public Queue {
public:
    // `name` is what debuggers and `top -H` show; the system keeps its first 15 characters. Where the processors are
    // busy, a nicer queue leaves them to others (0 to 19), and so do the threads that its jobs start.
    explicit SerialQueue(const char *name, int niceness = 0);
    ~SerialQueue() override { end(); }

    void post(Job job) override;
    bool isCurrent() const override;

    // Runs what is still posted, ends the thread and returns. What others post from then on is forgotten.
    void end();

    // Forgets the jobs that have not begun.
    void dropPending();

private:
    void work(std::string name, int niceness);

    std::mutex mutex;
    std::condition_variable wake;
    std::deque<Job> jobs;
    bool ending = false;
    std::thread thread;
};
