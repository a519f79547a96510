#pragma once

#include "ViewModels/ScreenServices.h"

// Builds the screen that belongs to an entry of the stack.
std::unique_ptr<Screen> makeScreen(ScreenType type, const ScreenServices &services);
