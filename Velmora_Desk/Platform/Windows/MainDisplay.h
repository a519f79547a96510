#pragma once

#include "Base/Listeners.h"

#include <system_error>

// The main display. Usable from any thread.
class MainDisplay {
public:
    virtual ~MainDisplay() = default;

    // 0 to 1; 0 also when it can't be read.
    virtual float brightness() const = 0;

    // Returns when it is done, or with the reason why not.
    virtual std::error_code setBrightness(float brightness) = 0;

    // Hear of it when the brightness has changed.
    Listeners changes;
};

// Percents beyond 0 and 100 count as these.
void setDisplayBrightness(MainDisplay &display, float percent);
