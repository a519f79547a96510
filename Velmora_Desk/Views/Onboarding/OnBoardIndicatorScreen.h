#pragma once

#include "Base/Log.h"
#include "State/Exposed.h"
#include "Views/Onboarding/NameEnterScreen.h"

// Shows how far the first steps have come, around the step that is being taken: the choice of a name.
class OnBoardIndicatorScreen : public Screen {
    Q_OBJECT
    EXPOSED(NameEnterScreen, nameEnter)

public:
    OnBoardIndicatorScreen(const ScreenServices &services, UserProfiles &profiles) : nameEnter(services, profiles) {}

    void appear() override {
        logLine("#####------010101");
        nameEnter.appear();
    }
    void disappear() override { nameEnter.disappear(); }
};
