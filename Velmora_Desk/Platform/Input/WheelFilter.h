#pragma once

#include "Platform/Input/InputEvents.h"

// A turn of a wheel, before any program gets it.
struct WheelTurn {
    int lines = 0;     // up is positive
    double points = 0; // the same, as finer devices say it
    bool isContinuous = false;
    ScrollMomentumPhase momentum = ScrollMomentumPhase::none;
    qint64 tag = 0; // of the program's own events
};

// Sees the wheels of all mice, and swallows what it wants. Main thread only.
class WheelFilter {
public:
    // None where the desktop doesn't let a program do that.
    static std::unique_ptr<WheelFilter> create();

    virtual ~WheelFilter() = default;

    // `passes` says of every turn whether programs are to get it. False when it can't be done.
    virtual bool start(std::function<bool(const WheelTurn &)> passes) = 0;
};
