#pragma once

#include "ViewModels/DisconnectRecovery.h"
#include "Views/Onboarding/HelloScreenAnimation.h"

// Greets who has connected a new device, and leads on to the choice of a name.
class HelloScreen : public HelloScreenAnimation {
    Q_OBJECT

public:
    explicit HelloScreen(const ScreenServices &services);

    void appear() override;
    void disappear() override;

private:
    void advanceToOnboardingIndicator();

    const ScreenServices &services;
    DisconnectRecovery recovery;
    Timer advance;
};
