#pragma once

#include "Base/Clock.h"
#include "Hub/DataCentralManager.h"
#include "Models/MusicPlayer.h"
#include "Platform/Sound/MediaPlayers.h"
#include "Platform/Sound/SoundOutput.h"

// Tells the device what this computer plays: the Spotify program before any other player, and a web page only when
// there is neither. Whether a page plays is told by the sound; it stays shown after it has been closed.
class MediaController {
public:
    // Begins a second after it was made. A page whose address holds `musicServiceDomain` counts as "Spotify Web".
    MediaController(DataCentralManager &hub, Clock &clock, Queue &main, const QString &musicServiceDomain,
                    MediaPlayers &players, SoundOutput &output);

private:
    void start();
    void update();
    void show(MediaData track);
    void showStopped();
    bool isWebShown() const;
    void followSound();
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

// The title, artist and album in the title of a web page.
MediaData parsePageTitle(const QString &pageTitle);
