#pragma once

#include "ViewModels/ScreenServices.h"

// Builds the screen that belongs to an entry of the stack.
std::unique_ptr<Screen> makeScreen(ScreenType type, const ScreenServices &services);

// Builds the screen that belongs to an id of the menu. One that is not known leads home.
std::unique_ptr<Screen> makeMenuScreen(const QString &id, const ScreenServices &services);
