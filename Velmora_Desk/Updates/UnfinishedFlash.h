#pragma once

#include "Models/Updates.h"

class Preferences;

// Remembers, over restarts, that the flash of a chip has begun and hasn't succeeded yet: until then the device may not
// work. Usable from any thread.
class UnfinishedFlash {
public:
    explicit UnfinishedFlash(Preferences &preferences) : preferences(preferences) {}

    // What the chip is to be flashed with; none when no flash is unfinished.
    std::optional<UpdateProduct> product() const;
    // Whether the flash was this device's. If that device never said who it is, it may be any.
    bool isOf(const QString &deviceIdentity) const;

    // An empty identity keeps that of an earlier try.
    void begin(const UpdateProduct &product, const QString &deviceIdentity);
    void end();

private:
    Preferences &preferences;
};
