#include "Platform/Sound/MprisPlayers.h"

#include "Platform/DBus.h"

#include <QDBusMessage>
#include <QUrl>

namespace {

const QString prefix = "org.mpris.MediaPlayer2.";
const QString path = "/org/mpris/MediaPlayer2";
const QString playerInterface = "org.mpris.MediaPlayer2.Player";

// What the names of web browsers begin with, after the prefix.
constexpr const char *browsers[] = {"brave",
                                    "chrome",
                                    "chromium",
                                    "edge",
                                    "epiphany",
                                    "firefox",
                                    "google-chrome",
                                    "librewolf",
                                    "microsoft-edge",
                                    "opera",
                                    "plasma-browser-integration",
                                    "vivaldi",
                                    "webkit"};

MediaPlayer::Kind kindOf(const QString &name) {
    if (name == "spotify" || name.startsWith("spotify."))
        return MediaPlayer::Spotify;
    const bool isBrowser = std::any_of(std::begin(browsers), std::end(browsers), [&](const char *browser) {
        return name.startsWith(QLatin1StringView(browser));
    });
    return isBrowser ? MediaPlayer::Browser : MediaPlayer::Other;
}

// A file without a title is known by its name.
QString titleOf(const QVariantMap &track) {
    const QString title = track.value("xesam:title").toString();
    const QUrl url(track.value("xesam:url").toString());
    return title.isEmpty() && url.isLocalFile() ? url.fileName() : title;
}

MediaPlayer askPlayer(const QDBusConnection &bus, const QString &service) {
    const auto values =
        DBus::valueOf<QVariantMap>(DBus::ask(bus, service, path, DBus::properties, "GetAll", {playerInterface}));
    const auto track = DBus::valueOf<QVariantMap>(values.value("Metadata"));
    const QString status = values.value("PlaybackStatus").toString();
    return {.kind = kindOf(service.sliced(prefix.size())),
            .state = status == "Playing"  ? MediaPlayer::Playing
                     : status == "Paused" ? MediaPlayer::Paused
                                          : MediaPlayer::Stopped,
            .title = titleOf(track),
            .artist = track.value("xesam:artist").toStringList().join(", "),
            .album = track.value("xesam:album").toString(),
            .url = track.value("xesam:url").toString(),
            .service = service};
}

const char *methodOf(MediaCommand command) {
    switch (command) {
    case MediaCommand::PlayPause:
        return "PlayPause";
    case MediaCommand::NextTrack:
        return "Next";
    case MediaCommand::PreviousTrack:
        return "Previous";
    }
    Q_UNREACHABLE();
}

// Only those that run have a name, so that none is started for it.
QList<MediaPlayer> askAll(const QDBusConnection &bus) {
    QStringList names = DBus::ask(bus, "org.freedesktop.DBus", "/", "org.freedesktop.DBus", "ListNames").toStringList();
    names.sort();
    QList<MediaPlayer> players;
    for (const QString &name : std::as_const(names))
        if (name.startsWith(prefix) && !name.endsWith(".playerctld")) // that one repeats the others
            players += askPlayer(bus, name);
    return players;
}

} // namespace

std::unique_ptr<MediaPlayers> MediaPlayers::create() { return std::make_unique<MprisPlayers>(); }

MprisPlayers::MprisPlayers()
    : comingAndGoing(prefix.chopped(1) + '*', bus, QDBusServiceWatcher::WatchForOwnerChange),
      players("players", changes, [this] { return askAll(bus); }) {
    connect(&comingAndGoing, &QDBusServiceWatcher::serviceOwnerChanged, this, &MprisPlayers::refresh);
    bus.connect({}, path, DBus::properties, "PropertiesChanged", this, SLOT(refresh()));
    refresh();
}

bool MprisPlayers::send(MediaCommand command) {
    const QList<MediaPlayer> running = all();
    const std::lock_guard lock(mutex);
    const auto rank = [&](const MediaPlayer &player) { return std::pair(player.state, player.service == lastTold); };
    const auto player = std::ranges::max_element(running, {}, rank);
    if (player == running.end())
        return false;
    lastTold = player->service;
    return bus.send(QDBusMessage::createMethodCall(player->service, path, playerInterface, methodOf(command)));
}
