#pragma once

#include "State/Exposed.h"
#include "ViewModels/DisconnectRecovery.h"
#include "Views/Feedback/FeedbackDialog.h"

// The frame of the main window once a device is connected: the header bar, the menu, and the screen that it has chosen.
class SideMenuView : public Screen {
    Q_OBJECT
    EXPOSED(SideMenuViewModel &, menu)
    EXPOSED(FeedbackDialog &, feedback)

public:
    SideMenuView(const ScreenServices &services, class UpdateCenter &updateCenter, FeedbackDialog &feedback);

    void appear() override;
    void disappear() override;

private:
    void chooseCurrentUser();
    void leaveWithoutProfile();

    const ScreenServices &services;
    UpdateCenter &updateCenter;
    DisconnectRecovery recovery;
};
