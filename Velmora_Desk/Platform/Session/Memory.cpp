#include "Platform/Session/Memory.h"

#include <malloc.h>

void giveBackFreedMemory() { malloc_trim(0); }
