#pragma once

#include "Hub/DataCentralManager.h"
#include "Platform/Sound/SoundInput.h"
#include "Platform/Sound/SoundOutput.h"
#include "State/AppConstants.h"

// Mutes and unmutes the microphone and the sound output for the device's audio widgets. Both wait for the sound server:
// never on the main thread.
class AudioControlManager {
public:
    AudioControlManager(DataCentralManager &hub, const AppConstants &constants, SoundInput &microphone,
                        SoundOutput &output)
        : hub(hub), constants(constants), microphone(microphone), output(output) {}

    void toggleMicrophone();

    // The device hears of the change as of any other; when there is none, it is told here what still holds.
    void toggleOutputMute();

private:
    DataCentralManager &hub;
    const AppConstants &constants;
    SoundInput &microphone;
    SoundOutput &output;
};
