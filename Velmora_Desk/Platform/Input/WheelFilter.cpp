#include "Platform/Input/WheelFilter.h"

// On an X display a program can see the wheel only by taking it away from all others, which then get our events
// neither.
std::unique_ptr<WheelFilter> WheelFilter::create() { return nullptr; }
