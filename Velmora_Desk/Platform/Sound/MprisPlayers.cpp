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
    const auto can = [&](const char *property) { return values.value(property, true).toBool(); };
    return {.kind = kindOf(service.sliced(prefix.size())),
            .state = status == "Playing"                    ? MediaPlayer::Playing
                     : status == "Paused" && can("CanPlay") ? MediaPlayer::Paused
                                                            : MediaPlayer::Stopped,
            .title = titleOf(track),
            .artist = track.value("xesam:artist").toStringList().join(", "),
            .album = track.value("xesam:album").toString(),
            .url = track.value("xesam:url").toString(),
            .service = service,
            .canPlay = can("CanPlay"),
            .canGoNext = can("CanGoNext"),
            .canGoPrevious = can("CanGoPrevious")};
}

// What a player is told; null when it can't do that.
const char *methodFor(MediaCommand command, const MediaPlayer &player) {
    switch (command) {
    case MediaCommand::PlayPause:
        return "PlayPause";
    case MediaCommand::NextTrack:
        return player.canGoNext ? "Next" : nullptr;
    case MediaCommand::PreviousTrack:
        return player.canGoPrevious ? "Previous" : nullptr;
    }
    Q_UNREACHABLE();
}

// Only those that run have a name, so that none is started for it.
QList<MediaPlayer> askAll(const QDBusConnection &bus, const QList<MediaPlayer> &before) {
    QStringList names = DBus::ask(bus, "org.freedesktop.DBus", "/", "org.freedesktop.DBus", "ListNames").toStringList();
    names.sort();
    QList<MediaPlayer> players;
    for (const QString &name : std::as_const(names))
        if (name.startsWith(prefix) && !name.endsWith(".playerctld")) // that one repeats the others
            players += askPlayer(bus, name);
    std::ranges::stable_sort(players, {}, [&](const MediaPlayer &player) {
        const auto known = std::ranges::find(before, player.service, &MediaPlayer::service);
        const bool didPlay = known != before.end() && known->state == MediaPlayer::Playing;
        return didPlay != (player.state == MediaPlayer::Playing) ? -1 : known - before.begin();
    });
    return players;
}

} // namespace

std::unique_ptr<MediaPlayers> MediaPlayers::create() { return std::make_unique<MprisPlayers>(); }

std::optional<MediaPlayer> MediaPlayers::current() const {
    const QList<MediaPlayer> players = all();
    const auto rank = [](const MediaPlayer &player) {
        const bool isPlaying = player.state == MediaPlayer::Playing;
        return std::tuple(player.state, isPlaying ? player.kind : 0, isPlaying || player.canPlay);
    };
    const auto first = std::ranges::max_element(players, {}, rank);
    return first == players.end() ? std::nullopt : std::optional(*first);
}

MprisPlayers::MprisPlayers()
    : comingAndGoing(prefix.chopped(1) + '*', bus, QDBusServiceWatcher::WatchForOwnerChange),
      players("players", changes, [this] { return askAll(bus, players.get()); }) {
    connect(&comingAndGoing, &QDBusServiceWatcher::serviceOwnerChanged, this, &MprisPlayers::refresh);
    bus.connect({}, path, DBus::properties, "PropertiesChanged", this, SLOT(refresh()));
    refresh();
}

bool MprisPlayers::send(MediaCommand command) {
    const auto player = current();
    if (!player || (player->state == MediaPlayer::Stopped && !player->canPlay))
        return false;
    const char *method = methodFor(command, *player);
    return !method || bus.send(QDBusMessage::createMethodCall(player->service, path, playerInterface, method));
}
