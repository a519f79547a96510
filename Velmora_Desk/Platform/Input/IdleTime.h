#pragma once

#include "Base/Clock.h"

#include <memory>

// How long ago the person last touched the keyboard or the mouse. Usable from any thread.
class IdleTime {
public:
    // The real one.
    static std::unique_ptr<IdleTime> create();

    virtual ~IdleTime() = default;

    virtual Clock::Duration get() const = 0;
};
