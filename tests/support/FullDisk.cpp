#include "support/FullDisk.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

FullDisk::FullDisk(rlim_t room) : signalBefore(std::signal(SIGXFSZ, SIG_IGN)) {
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit limit{room, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
}

FullDisk::~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, signalBefore);
}

// In place of the C library's. A file in memory keeps to the limit by itself, one on a disk doesn't.
extern "C" int fallocate(int file, int mode, off_t from, off_t size) {
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    if (rlim_t(from + size) <= limit.rlim_cur)
        return int(syscall(SYS_fallocate, file, mode, from, size));
    errno = EFBIG;
    return -1;
}
