#pragma once

#include "Platform/Programs/GLibMemory.h"

// Announces to the desktop that the person wants a program now. A desktop may hold back the window of one that comes
// without that, and GNOME does when the program runs already.
FromGLib<GAppLaunchContext> launchContext();
