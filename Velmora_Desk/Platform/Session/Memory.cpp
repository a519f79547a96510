/*
 * Trims the heap and caps the address space.
 */
#include "Platform/Session/Memory.h"

#include "Base/Files.h"

#include <malloc.h>
#include <sys/resource.h>
#include <unistd.h>

void giveBackFreedMemory() { malloc_trim(0); }

void limitMemory(quint64 bytes) {
    const quint64 pagesInUse = contentOf("/proc/self/statm").split(' ').constFirst().toULongLong();
    // The limit is absolute, so what is mapped already is added: 1000 pages of 4096 bytes make
    // `bytes` + 4096000.
    const rlim_t limit = pagesInUse * quint64(sysconf(_SC_PAGESIZE)) + bytes;
    const rlimit both{limit, limit};
    setrlimit(RLIMIT_AS, &both);
}
