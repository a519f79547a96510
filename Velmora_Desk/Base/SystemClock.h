#pragma once

#include "Base/Clock.h"

#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

// The real time. One thread waits for all timers of the program and sleeps until the next is due.
class SystemClock : public Clock {
public:
    SystemClock();
    ~SystemClock() override;

    QDateTime now() const override;
    Duration elapsed() const override;
    void sleep(Duration duration) override;

protected:
    void add(Alarm alarm) override;

private:
    void work();

    std::mutex mutex;
    std::condition_variable wake;
    std::multimap<Duration, Alarm> alarms;
    bool ending = false;
    std::thread thread;
};
