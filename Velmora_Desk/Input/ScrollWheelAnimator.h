#pragma once

#include "Platform/Input/InputEvents.h"

// Gives scrolling momentum: pushes become a speed that dies away, and steps of whole pixels 120 times a second.
// Main thread only.
class ScrollWheelAnimator {
public:
    struct Settings {
        double speedMultiplier = 1.8; // how far a push goes
        double tauVelocity = 0.22;    // seconds in which the speed falls to about a third
        double accelGain = 1.6;       // how much more a push counts that follows another at once
        double accelHalfLife = 0.12;  // seconds in which that falls to about a third
    };
    // Gets every step. A last one of 0 pixels ends the scrolling.
    using Emit = std::function<void(int pixels, ScrollGesturePhase, ScrollMomentumPhase)>;

    ScrollWheelAnimator(Clock &clock, Queue &main, const Settings &settings, Emit onEmit);

    void addImpulse(double pixels);

private:
    enum Phase { Pushed, Moving, LetGo, Coasting };

    void tick();
    void emitStep(int pixels);

    Clock &clock;
    Queue &main;
    const Settings settings;
    const Emit onEmit;

    double velocity = 0;    // pixels a second
    double accumulator = 0; // pixels that have not been sent yet
    Clock::Duration lastTime;
    Clock::Duration lastImpulseTime;
    Phase phase = Pushed;
    Timer timer;
};
