#pragma once

#include "Base/Log.h"
#include "Views/Onboarding/NameEnterScreen.h"

// Shows how far the first steps have come, around the step that is being taken: the choice of a name.
class OnBoardIndicatorScreen : public Screen {
    Q_OBJECT
    Q_PROPERTY(QObject *nameEnter READ nameEnter CONSTANT)

public:
    OnBoardIndicatorScreen(const ScreenServices &services, UserProfiles &profiles)
        : nameEnterScreen(services, profiles) {}

    void appear() override {
        logLine("#####------010101");
        nameEnterScreen.appear();
    }
    void disappear() override { nameEnterScreen.disappear(); }

    QObject *nameEnter() { return &nameEnterScreen; }

private:
    NameEnterScreen nameEnterScreen;
};
