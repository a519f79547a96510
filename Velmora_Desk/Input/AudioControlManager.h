#pragma once

#include "Hub/DataCentralManager.h"
#include "Platform/SoundInput.h"
#include "Platform/SoundOutput.h"
#include "State/AppConstants.h"

// Mutes and unmutes the microphone and the sound output for the device's audio widgets. Both wait for the sound server:
// never on the main thread.
class AudioControlManager {
public:
    AudioControlManager(DataCentralManager &hub, const AppConstants &constants, SoundInput &microphone,
                        SoundOutput &output)
        : hub(hub), constants(constants), microphone(microphone), output(output) {}

    void toggleMicrophone();

    // Tells the device the state that comes of it.
    void toggleOutputMute();

private:
    DataCentralManager &hub;
    const AppConstants &constants;
    SoundInput &microphone;
    SoundOutput &output;
};
