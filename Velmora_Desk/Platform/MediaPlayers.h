#pragma once

#include "Base/Listeners.h"

#include <QList>
#include <QString>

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
};

// The media players that run; none is ever started for asking. Usable from any thread. Reading never waits.
class MediaPlayers {
public:
    // The real ones. Call it on the main thread.
    static std::unique_ptr<MediaPlayers> create();

    virtual ~MediaPlayers() = default;

    // In the order of their names.
    virtual QList<MediaPlayer> all() const = 0;

    // Hear of it when anything above may have changed.
    Listeners changes;
};
