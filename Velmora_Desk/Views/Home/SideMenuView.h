#pragma once

#include "ViewModels/DisconnectRecovery.h"
#include "Views/Feedback/FeedbackDialog.h"

// The frame of the main window once a device is connected: the header bar, the menu, and the screen that it has chosen.
class SideMenuView : public Screen {
    Q_OBJECT
    Q_PROPERTY(QObject *menu READ menu CONSTANT)
    Q_PROPERTY(QObject *feedback READ feedback CONSTANT)

public:
    SideMenuView(const ScreenServices &services, class UpdateCenter &updateCenter, FeedbackService &feedbackService);

    void appear() override;
    void disappear() override;

    QObject *menu() { return &services.sideMenu; }
    FeedbackDialog *feedback() { return &feedbackDialog; }

private:
    void chooseCurrentUser();
    void leaveWithoutProfile();

    const ScreenServices &services;
    UpdateCenter &updateCenter;
    FeedbackDialog feedbackDialog;
    DisconnectRecovery recovery;
};
