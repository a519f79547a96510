#pragma once

#include <QtGlobal>

// The allocator keeps what the program has freed. This returns it to the system; it takes some milliseconds.
void giveBackFreedMemory();

// From now on this process gets at most so many bytes more.
void limitMemory(quint64 bytes);
