#pragma once

#include "State/NavigationManager.h"
#include "ViewModels/SideMenuViewModel.h"

struct Services;

// Builds the screen that belongs to an entry of the stack.
std::unique_ptr<Screen> makeScreen(ScreenType type, Services &services);

// Every screen beside the menu, home first.
QList<MenuItem> menuItems(Services &services);
