#pragma once

#include "Models/Updates.h"

class Preferences;

// A chip whose flash has begun and hasn't ended well: the device may be good for nothing else until it has. Outlasts
// the program. Usable from any thread.
class UnfinishedFlash {
public:
    explicit UnfinishedFlash(Preferences &preferences) : preferences(preferences) {}

    // With what it is to be flashed; none when all is well.
    std::optional<UpdateProduct> product() const;
    // Whether it is this device's. One that never said who it is may be any.
    bool isOf(const QString &deviceIdentity) const;

    // Without an identity, that of an earlier try stands.
    void begin(const UpdateProduct &product, const QString &deviceIdentity);
    void end();

private:
    Preferences &preferences;
};
