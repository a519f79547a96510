#pragma once

#include "Hub/DataCentralManager.h"
#include "Platform/Sound/SoundOutput.h"
#include "State/AppConstants.h"

// Keeps the device informed of the volume of the sound output and whether it is muted, and answers its "volume_check".
class VolumeObserver {
public:
    VolumeObserver(DataCentralManager &hub, Queue &main, const AppConstants &constants, SoundOutput &output);

private:
    void reportChange();
    void answerCheck();
    // False without a sound output: what was read before then still holds.
    bool read();
    void sendVolumeState();
    void sendMuteState();
    QByteArray message(qint64 userId) const;

    DataCentralManager &hub;
    const AppConstants &constants;
    SoundOutput &output;
    qint64 percent = -1; // not read yet
    bool isMuted;
    Subscription changes;
};
