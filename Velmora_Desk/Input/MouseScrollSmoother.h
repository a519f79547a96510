#pragma once

#include "Input/ScrollWheelAnimator.h"
#include "Platform/Input/WheelFilter.h"
#include "Platform/Session/Permissions.h"
#include "Platform/Windows/RunningApplications.h"

// Gives the notched wheels of ordinary mice the momentum of a touchpad, except in programs that draw in three
// dimensions: these zoom by its notches. Main thread only.
class MouseScrollSmoother {
public:
    // `wheel` is null where the desktop lets nobody see the wheel: all then stays as it is.
    MouseScrollSmoother(Permissions &permissions, RunningApplications &applications, WheelFilter *wheel,
                        InputEvents &input, Clock &clock, Queue &main);

    // Does nothing when it has started already; call it again once input may be controlled.
    void start();

private:
    bool passes(const WheelTurn &turn);
    void updateThreeDAppState();

    Permissions &permissions;
    RunningApplications &applications;
    WheelFilter *const wheel;
    Queue &main;

    ScrollWheelAnimator animator;
    bool isStarted = false;
    bool isThreeDAppFrontmost = false;
    Subscription applicationChanges;
};
