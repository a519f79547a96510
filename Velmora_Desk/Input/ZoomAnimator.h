#pragma once

#include "Base/Clock.h"

// Turns the device's zoom gesture into single steps of zoom, at a pace that programs can follow. Main thread only.
class ZoomAnimator {
public:
    // `onPress` zooms one step in or out.
    ZoomAnimator(Clock &clock, Queue &main, std::function<void(bool in)> onPress)
        : clock(clock), main(main), onPress(std::move(onPress)) {}

    // Zooms by one step for each 0.1 of `amount`; a negative amount zooms out.
    void add(double amount);

private:
    void tick();

    Clock &clock;
    Queue &main;
    const std::function<void(bool in)> onPress;

    double velocity = 0; // amount a second
    double accumulator = 0;
    Clock::Duration lastTime{0};
    std::optional<Clock::Duration> lastPressTime;
    Timer timer;
};
