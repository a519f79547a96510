#pragma once

#include "ViewModels/DisconnectRecovery.h"

// The frame of the main window once a device is connected: the header bar, the menu, and the screen that it has chosen.
class SideMenuView : public Screen {
    Q_OBJECT
    Q_PROPERTY(QObject *menu READ menu CONSTANT)

public:
    explicit SideMenuView(const ScreenServices &services);

    void appear() override;
    void disappear() override;

    QObject *menu() { return &services.sideMenu; }

private:
    void chooseCurrentUser();

    const ScreenServices &services;
    DisconnectRecovery recovery;
};
