#pragma once

#include "Base/Listeners.h"

#include <optional>
#include <system_error>

// The default sound output: always the one in use at the moment, also after headphones have been plugged in.
// Usable from any thread. Reading never waits.
class SoundOutput {
public:
    virtual ~SoundOutput() = default;

    // 0 to 1; none while there is no output.
    virtual std::optional<float> volume() const = 0;
    virtual bool isMuted() const = 0;
    // Whether any program is playing something.
    virtual bool isPlaying() const = 0;

    // Return when it is done and reads so, or with the reason why not.
    virtual std::error_code setVolume(float volume) = 0;
    virtual std::error_code setMuted(bool muted) = 0;

    // Hear of it when anything above has changed.
    Listeners changes;
};

// Percents beyond 0 and 100 count as these.
void setSystemOutputVolume(SoundOutput &output, float percent);
void setSystemOutputMute(SoundOutput &output, bool muted);
