#include "Platform/Sound/SoundOutput.h"

#include "Base/Log.h"

#include <algorithm>

void setSystemOutputVolume(SoundOutput &output, float percent) {
    if (!output.volume())
        return logLine("❌ No default output device");
    if (const std::error_code error = output.setVolume(std::clamp(percent / 100, 0.f, 1.f)))
        return logLine("⚠️ VirtualMaster set failed: ", error.value());
    logLine("✅ System volume set via VirtualMaster to ", percent, "%");
}

void setSystemOutputMute(SoundOutput &output, bool muted) {
    if (const std::error_code error = output.setMuted(muted))
        return logLine("❌ Error setting system mute: ", error.value());
    logLine("✅ System mute set to ", muted);
}
