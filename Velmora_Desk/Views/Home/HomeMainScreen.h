#pragma once

#include "ViewModels/SideMenuViewModel.h"

// The first screen of a connected device: a board of pictures, each of which leads to something to set up.
class HomeMainScreen : public Screen {
    Q_OBJECT
    PUBLISHED(bool, showCommingSoonDialogue, false)

public:
    explicit HomeMainScreen(SideMenuViewModel &menu) : menu(menu) {}

    Q_INVOKABLE void open(const QString &menuItem) { menu.selectMenuItem(menuItem); }
    Q_INVOKABLE void openPlugins() { showCommingSoonDialogue = true; }
    Q_INVOKABLE void closePlugins() { showCommingSoonDialogue = false; }

private:
    SideMenuViewModel &menu;
};
