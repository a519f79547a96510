#pragma once

#include "Base/Clock.h"

// IBus, which in GNOME gets each key before the program in front, and hands back those that it has no use for. Until
// its version 45, GNOME passes such a key on with the modifiers of that moment: none of them may change before.
bool mustAwaitInputMethod();

// Waits until all keys that were sent through the portal have come back.
void awaitInputMethod(Clock &clock);
