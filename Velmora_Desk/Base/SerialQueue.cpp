#include "Base/SerialQueue.h"

#include <pthread.h>
#include <unistd.h>
#include <utility>

namespace {

thread_local const SerialQueue *current = nullptr; // the queue that this thread belongs to

}

SerialQueue::SerialQueue(const char *name, int niceness)
    : thread([=, this, name = std::string(name)] { work(name, niceness); }) {}

void SerialQueue::end() {
    {
        const std::lock_guard lock(mutex);
        ending = true;
    }
    wake.notify_one();
    if (thread.joinable())
        thread.join();
}

void SerialQueue::post(Job job) {
    {
        const std::lock_guard lock(mutex);
        if (ending && !isCurrent())
            return;
        jobs.push_back(watched(*this, std::move(job)));
    }
    wake.notify_one();
}

bool SerialQueue::isCurrent() const { return current == this; }

void SerialQueue::dropPending() {
    std::deque<Job> dropped; // and destroyed without the lock
    const std::lock_guard lock(mutex);
    dropped.swap(jobs);
}

void SerialQueue::work(std::string name, int niceness) {
    current = this;
    name.resize(std::min<size_t>(name.size(), 15));
    pthread_setname_np(pthread_self(), name.c_str());
    nice(niceness); // of this thread alone

    std::unique_lock lock(mutex);
    while (true) {
        wake.wait(lock, [this] { return ending || !jobs.empty(); });
        if (jobs.empty())
            return;
        Job job = std::move(jobs.front());
        jobs.pop_front();
        lock.unlock();
        job();
        job = nullptr;
        lock.lock();
    }
}
