#pragma once

#include "Platform/Sound/MediaPlayers.h"

// Players without a desktop. A test changes `players`, then calls `changes.notify()`.
struct TestMediaPlayers : MediaPlayers {
    QList<MediaPlayer> players;

    QList<MediaPlayer> all() const override { return players; }
    bool send(MediaCommand) override { return !players.isEmpty(); }
};
