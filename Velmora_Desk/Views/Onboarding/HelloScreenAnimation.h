#pragma once

#include "Base/Clock.h"
#include "State/Published.h"
#include "State/Screen.h"

#include <array>

// The greeting: two lines jump once while a bar comes and goes, and then fly off.
class HelloScreenAnimation : public Screen {
    Q_OBJECT
    PUBLISHED(bool, isJumping, false)
    PUBLISHED(bool, showBar, false)
    PUBLISHED(bool, isEraseOut, false)

public:
    HelloScreenAnimation(Clock &clock, Queue &main) : clock(clock), main(main) {}

    void appear() override;

private:
    Clock &clock;
    Queue &main;
    std::array<Timer, 3> steps;
};
