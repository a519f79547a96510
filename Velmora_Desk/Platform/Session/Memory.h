#pragma once

// The allocator keeps what the program has freed. This returns it to the system; it takes some milliseconds.
void giveBackFreedMemory();
