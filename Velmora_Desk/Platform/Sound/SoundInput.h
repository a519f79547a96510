#pragma once

#include <system_error>

// The default sound input: always the one in use at the moment. Usable from any thread. Reading never waits.
class SoundInput {
public:
    virtual ~SoundInput() = default;

    virtual bool isMuted() const = 0;

    // Returns when it is done and reads so, or with the reason why not.
    virtual std::error_code setMuted(bool muted) = 0;
};
