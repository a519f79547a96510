#pragma once

#include <csignal>
#include <sys/resource.h>

// While it lives, no file of this process grows beyond `room` bytes: writes end as they do on a full disk.
class FullDisk {
public:
    explicit FullDisk(rlim_t room) {
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit limit{room, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, signalBefore);
    }

private:
    rlimit before;
    void (*const signalBefore)(int) = std::signal(SIGXFSZ, SIG_IGN);
};
