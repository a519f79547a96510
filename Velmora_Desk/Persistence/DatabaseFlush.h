#pragma once

#include "Base/SerialQueue.h"
#include "Persistence/DBCentralManager.h"

// Has each change on the disk a moment later: a power cut costs no more than that, and nobody waits for the disk.
class DatabaseFlush {
public:
    DatabaseFlush(Clock &clock, DBCentralManager &db);
    ~DatabaseFlush() { queue.end(); }

private:
    SerialQueue queue{"database"}; // a busy disk can take long
    Timer next;
    const Subscription changes;
};
