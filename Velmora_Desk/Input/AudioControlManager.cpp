/*
 * Flips the mute state of the microphone or the sound output. Each method reads the state again
 * after setting it, so that the log, and the messages to the device about the output, tell what
 * holds rather than what was asked for.
 */
#include "Input/AudioControlManager.h"

#include "Base/Log.h"
#include "Models/Levels.h"
#include "Models/Widgets.h"

namespace {

constexpr auto name = "#####----AudioControlManager----";

} // namespace

void AudioControlManager::toggleMicrophone() {
    microphone.setMuted(!microphone.isMuted());
    logLine(name, "Microphone ", microphone.isMuted() ? "muted" : "unmuted");
}

void AudioControlManager::toggleOutputMute() {
    const bool hasChanged = !output.setMuted(!output.isMuted());
    const bool isMuted = output.isMuted();
    logLine(name, "Volume ", isMuted ? "muted" : "unmuted");
    if (hasChanged)
        return;

    const QByteArray widget = toLine(audioWidgetState(isMuted));
    logLine("✅ Sending WidgetShortcutsData JSON:\n", widget);
    hub.sendDataToDevice(widget);

    // The volume message needs a user id; without one, the widget state goes alone. A volume that
    // can't be read is sent as 0.
    if (const auto userId = constants.currentUserId()) {
        const QByteArray volume = toLine(volumeMessage(*userId, toPercent(output.volume().value_or(0)), isMuted));
        logLine("🔇 Sending Volume mute JSON:\n", volume);
        hub.sendDataToDevice(volume);
    }
}
