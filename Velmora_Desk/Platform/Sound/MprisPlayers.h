#pragma once

#include "Platform/BackgroundReading.h"
#include "Platform/Sound/MediaPlayers.h"

#include <QDBusConnection>
#include <QDBusServiceWatcher>

// The media players on the session bus.
class MprisPlayers : public QObject, public MediaPlayers {
    Q_OBJECT

public:
    MprisPlayers();

    QList<MediaPlayer> all() const override { return players.get(); }
    bool send(MediaCommand command) override;

private:
    Q_SLOT void refresh() { players.refresh(); }

    QDBusConnection bus = QDBusConnection::sessionBus();
    QDBusServiceWatcher comingAndGoing;
    BackgroundReading<QList<MediaPlayer>> players;
};
