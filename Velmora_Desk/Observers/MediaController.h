#pragma once

#include "Base/Clock.h"
#include "Hub/DataCentralManager.h"
#include "Models/MusicPlayer.h"
#include "Platform/Sound/MediaPlayers.h"
#include "Platform/Sound/SoundOutput.h"

// Tells the device what this computer plays: the track of the player that its buttons are for. A web page stays shown
// after it has been closed; from then on the sound tells whether it plays.
class MediaController {
public:
    // Begins a second after it was made. A page whose address holds `musicServiceDomain` counts as "Spotify Web".
    MediaController(DataCentralManager &hub, Clock &clock, Queue &main, const QString &musicServiceDomain,
                    MediaPlayers &players, SoundOutput &output);

    // To a device that has just come, or begun anew: it has forgotten what it was told.
    void tellAnew() const;

private:
    void start();
    void update();
    void show(MediaData track);
    void showStopped();
    bool isWebShown() const;
    void followPage();
    void setPlaying(bool isPlaying);
    void send() const;

    DataCentralManager &hub;
    Clock &clock;
    Queue &main;
    const QString musicServiceDomain;
    MediaPlayers &players;
    SoundOutput &output;

    std::optional<MediaData> shown; // by the device; none before the first message
    Timer beginning;
    Timer silence;
    Subscription playersChange, soundChanges;
};

// Takes apart the title of a web page, where the browser names nothing else.
void readPageTitle(MediaData &track);
