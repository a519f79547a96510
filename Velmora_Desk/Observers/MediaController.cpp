/*
 * Keeps the device's picture of what is playing up to date. Every change of the players or of the
 * sound output runs update, which picks the track to show or treats the player as stopped; show,
 * showStopped and setPlaying store the result in shown and send it only if it differs. A web page
 * that stops being reported is followed further by sound alone.
 */
#include "Observers/MediaController.h"

#include "Base/Log.h"

#include <QRegularExpression>

namespace {

constexpr auto video = "YouTube", music = "Spotify Web", nothing = "None";

MediaData trackOf(const MediaPlayer &player, const char *source) {
    return {.trackTitle = player.title,
            .trackArtist = player.artist,
            .trackAlbum = player.album,
            .isPlaying = player.state == MediaPlayer::Playing,
            .source = source};
}

QStringList trimmedPieces(const QString &text, const QString &separator) {
    QStringList pieces = text.split(separator);
    for (QString &piece : pieces)
        piece = piece.trimmed();
    return pieces;
}

} // namespace

// The watching starts a second after construction; until then shown is empty and tellAnew sends
// nothing.
MediaController::MediaController(DataCentralManager &hub, Clock &clock, Queue &main, const QString &musicServiceDomain,
                                 MediaPlayers &players, SoundOutput &output)
    : hub(hub), clock(clock), main(main), musicServiceDomain(musicServiceDomain), players(players), output(output),
      beginning(clock.after(1s, main, [this] { start(); })) {}

void MediaController::start() {
    playersChange = players.changes.add(main, [this] { update(); });
    soundChanges = output.changes.add(main, [this] { update(); });
    update();
}

void MediaController::tellAnew() const {
    if (shown)
        send();
}

void MediaController::update() {
    const auto player = players.current();
    if (!player || player->state == MediaPlayer::Stopped)
        return isWebShown() ? followPage() : showStopped();
    // Spotify stays on show while it is paused, whereas a player of the kind Other is shown only
    // while it plays.
    if (player->kind == MediaPlayer::Spotify)
        return show(trackOf(*player, "Spotify App"));
    if (player->kind == MediaPlayer::Other)
        return player->state == MediaPlayer::Playing ? show(trackOf(*player, "Apple Music")) : showStopped();
    // An empty domain would be found in every address, so without the first test each page would
    // count as music.
    const bool isMusic = !musicServiceDomain.isEmpty() && player->url.contains(musicServiceDomain);
    MediaData track = trackOf(*player, isMusic ? music : video);
    if (track.trackArtist.isEmpty())
        readPageTitle(track);
    show(track);
}

void MediaController::show(MediaData track) {
    const auto orElse = [](QString &text, const char *fallback) { text = text.isEmpty() ? fallback : text; };
    // The gaps are filled before the comparison, since shown holds the filled form; otherwise a
    // track without an album would be sent at every change.
    orElse(track.trackTitle, "No Track");
    orElse(track.trackArtist, "Unknown Artist");
    orElse(track.trackAlbum, "Unknown Album");

    // A player is back, so a silence that is being timed must not mark its track as paused, even
    // if the track is unchanged.
    silence.cancel();
    if (shown == track)
        return;
    shown = track;
    send();
}

void MediaController::showStopped() {
    if (shown && shown->source == nothing)
        return;
    shown = MediaData();
    send();
}

bool MediaController::isWebShown() const { return shown && (shown->source == video || shown->source == music); }

// A page of which no browser tells any more plays while there is sound, and until it has been silent for a while.
void MediaController::followPage() {
    // A browser that is still listed has said itself that it doesn't play, so sound from elsewhere
    // is not taken for the page's.
    if (std::ranges::count(players.all(), MediaPlayer::Browser, &MediaPlayer::kind) > 0)
        setPlaying(false);
    else if (output.isPlaying())
        setPlaying(true);
    else if (!silence.isActive())
        silence = clock.after(1500ms, main, [this] { setPlaying(false); });
}

// Needs a track in shown. followPage sees to that, and once set, shown is replaced but never
// emptied, so the timer may call this later.
void MediaController::setPlaying(bool isPlaying) {
    silence.cancel();
    if (std::exchange(shown->isPlaying, isPlaying) != isPlaying)
        send();
}

void MediaController::send() const {
    hub.send(
        MusicPlayerMediaModel{.method = "create",
                              .dataType = "MusicPlayerMediaData",
                              .musicPlayerMediaData = {.musicplayerState = shown->isPlaying, .mediaData = *shown}});
}

// "Artist - Song (remark) | Album - YouTube", or any part of that.
void readPageTitle(MediaData &track) {
    QString cleaned = track.trackTitle;
    cleaned.remove("- YouTube").remove("– YouTube").remove("Spotify");
    cleaned = cleaned.trimmed().remove(QRegularExpression(R"(\([^\)]*\))")).trimmed();

    QStringList parts = trimmedPieces(cleaned, "|");
    // A title of just "- YouTube" leaves no parts: all three fields end up empty, and show fills
    // in its placeholders.
    parts.removeAll(QString());
    QString song = parts.value(0, cleaned), album;
    if (const QStringList pieces = trimmedPieces(song, " - "); pieces.size() > 1) {
        album = pieces[0];
        song = QString(pieces[1]).remove("Full Video").remove("Video").trimmed();
    }
    const QString last = parts.isEmpty() ? song : parts.constLast();
    if (album.isEmpty())
        album = parts.size() > 1 ? parts[1] : last;
    // "Artist - Video" loses its whole second piece above, so the cleaned title is used instead.
    track.trackTitle = song.isEmpty() ? cleaned : song;
    track.trackArtist = last;
    track.trackAlbum = album;
}
