#ifdef __SANITIZE_THREAD__

#include <dlfcn.h>
#include <sched.h>

#include <cstdarg>

// Qt starts a program by a process that shares this one's memory for a moment. The sanitizer takes that for a copy, and
// from then on sees nothing of what the thread here does with locks. With a real copy it is right.
extern "C" int clone(int (*run)(void *), void *stack, int flags, void *argument, ...) {
    std::va_list rest;
    va_start(rest, argument);
    const auto parent = va_arg(rest, pid_t *);
    const auto storage = va_arg(rest, void *);
    const auto child = va_arg(rest, pid_t *);
    va_end(rest);
    static const auto next = reinterpret_cast<decltype(&clone)>(dlsym(RTLD_NEXT, "clone"));
    return next(run, stack, flags & ~CLONE_VM, argument, parent, storage, child);
}

#endif
