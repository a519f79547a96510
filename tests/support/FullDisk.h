#pragma once

#include <sys/resource.h>

// While it lives, no file of this process grows beyond `room` bytes: writes end as they do on a full disk, and so does
// whoever wants room to be kept.
class FullDisk {
public:
    explicit FullDisk(rlim_t room);
    ~FullDisk();

private:
    rlimit before;
    void (*const signalBefore)(int);
};
