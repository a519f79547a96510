#include "Platform/Input/WheelFilter.h"

// An X display shows a program the wheel only by taking it away from all others, its own wheel events included.
std::unique_ptr<WheelFilter> WheelFilter::create() { return nullptr; }
