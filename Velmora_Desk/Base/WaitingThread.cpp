/*
 * Repeats a blocking wait on a named thread until the destructor sets a flag, interrupts the wait
 * and joins.
 */
#include "Base/WaitingThread.h"

#include <pthread.h>

#include <string>

WaitingThread::WaitingThread(const char *name, std::function<void()> wait, std::function<void()> interrupt)
    : interrupt(std::move(interrupt)), thread([this, name = std::string(name, 0, 15), wait = std::move(wait)] {
          pthread_setname_np(pthread_self(), name.c_str());
          while (!ending)
              wait();
      }) {}

WaitingThread::~WaitingThread() {
    // The flag is set first: a wait interrupted before that would simply be called again, and the
    // join would go on waiting.
    ending = true;
    interrupt();
    thread.join();
}
