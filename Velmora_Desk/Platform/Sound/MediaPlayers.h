#pragma once

#include "Base/Listeners.h"

#include <QList>
#include <QString>

enum class MediaCommand { PlayPause = 2, NextTrack = 4, PreviousTrack = 5 };

// A media player that runs on the desktop, and what it has open.
struct MediaPlayer {
    enum Kind { Browser, Other, Spotify };
    enum State { Stopped, Paused, Playing };

    Kind kind = Other;
    State state = Stopped;
    QString title;
    QString artist;
    QString album;
    QString url;
    QString service; // its address, for this folder only
    bool canPlay = true, canGoNext = true, canGoPrevious = true;
};

// The media players that run; none is ever started for asking. Usable from any thread. Reading never waits.
class MediaPlayers {
public:
    // The real ones. Call it on the main thread.
    static std::unique_ptr<MediaPlayers> create();

    virtual ~MediaPlayers() = default;

    // The one that has begun to play, or has ceased to, last comes first.
    virtual QList<MediaPlayer> all() const = 0;

    // The one that the person means: it is shown, and told. A player that plays comes before one that has paused; of
    // several that play, Spotify comes first and a browser last; of several that have paused, the one that played last.
    std::optional<MediaPlayer> current() const;

    // Tells the current player, unless that can't do it. False when none has anything to play.
    virtual bool send(MediaCommand command) = 0;

    // Hear of it when anything above may have changed.
    Listeners changes;
};
