#pragma once

#include "Base/Listeners.h"

#include <QList>
#include <QString>

enum class MediaCommand { PlayPause = 2, NextTrack = 4, PreviousTrack = 5 };

// A media player that runs on the desktop, and what it has open.
struct MediaPlayer {
    enum Kind { Spotify, Browser, Other };
    enum State { Stopped, Paused, Playing };

    Kind kind = Other;
    State state = Stopped;
    QString title;
    QString artist;
    QString album;
    QString url;
    QString service; // its address, for this folder only
};

// The media players that run; none is ever started for asking. Usable from any thread. Reading never waits.
class MediaPlayers {
public:
    // The real ones. Call it on the main thread.
    static std::unique_ptr<MediaPlayers> create();

    virtual ~MediaPlayers() = default;

    // In the order of their names.
    virtual QList<MediaPlayer> all() const = 0;

    // Tells the player that plays. When none does, one that has paused, or any, and of several the one that was told
    // last. False when none runs.
    virtual bool send(MediaCommand command) = 0;

    // Hear of it when anything above may have changed.
    Listeners changes;
};
