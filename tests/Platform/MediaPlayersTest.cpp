/*
 * Checks how MediaPlayers lists the players on the session bus and which of them gets a command.
 * Each SmallPlayer has a bus connection of its own, answers for its properties there and notes the
 * commands it hears. The tests change a player, wait until the list has caught up, and then look
 * at the order of the list or send a command.
 */
#include "Platform/Sound/MediaPlayers.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QDBusConnection>
#include <QDBusMessage>

// A small media player on the session bus.
class SmallPlayer : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.mpris.MediaPlayer2.Player")
    Q_PROPERTY(QString PlaybackStatus MEMBER status)
    Q_PROPERTY(QVariantMap Metadata MEMBER track)
    Q_PROPERTY(bool CanPlay MEMBER canPlay)
    Q_PROPERTY(bool CanGoNext MEMBER canGoNext)

public:
    explicit SmallPlayer(const QString &name)
        : name(name), bus(QDBusConnection::connectToBus(QDBusConnection::SessionBus, name)) {
        // The object is in place before the service name appears, so whoever looks at a new name
        // can read the properties at once.
        bus.registerObject("/org/mpris/MediaPlayer2", this, QDBusConnection::ExportAllContents);
        bus.registerService("org.mpris.MediaPlayer2." + name);
    }
    ~SmallPlayer() override { QDBusConnection::disconnectFromBus(name); }

    void play(const QString &title, const QString &newStatus = "Playing") {
        status = newStatus;
        track = {{"xesam:title", title},
                 {"xesam:artist", QStringList({"One", "Two"})},
                 {"xesam:album", "Album"},
                 {"xesam:url", "file:///music/A%20tune.mp3"}};
        QDBusMessage change = QDBusMessage::createSignal("/org/mpris/MediaPlayer2", "org.freedesktop.DBus.Properties",
                                                         "PropertiesChanged");
        // The signal carries the status alone, so a listener has to fetch the track itself to
        // learn the title.
        bus.send(change << "org.mpris.MediaPlayer2.Player" << QVariantMap{{"PlaybackStatus", status}} << QStringList());
    }

    const QString name;
    bool canPlay = true, canGoNext = true;
    QStringList told;

public Q_SLOTS:
    void PlayPause() { told += "toggle"; }
    void Next() { told += "next"; }

private:
    QDBusConnection bus;
    QString status = "Stopped";
    QVariantMap track;
};

TEST(MediaPlayers, TellsWhatEachPlayerHasOpen) {
    const auto players = MediaPlayers::create();
    // Compares the whole list, order included, as "kind state title". The states are 0 for
    // stopped, 1 for paused and 2 for playing.
    const auto isTold = [&](const QStringList &expected) {
        return waitUntil([&] {
            QStringList told;
            for (const MediaPlayer &player : players->all())
                told += QString("%1 %2 %3").arg(player.kind).arg(player.state).arg(player.title);
            return told == expected;
        });
    };
    SmallPlayer music("music");
    music.play("Tune");
    ASSERT_TRUE(isTold({"1 2 Tune"}));
    EXPECT_EQ(players->all()[0].artist, "One, Two");
    EXPECT_EQ(players->all()[0].album, "Album");
    {
        SmallPlayer browser("firefox.instance_1_2"), spotify("spotify"), repeater("playerctld");
        browser.play("Page", "Paused");
        // Playing comes before paused and paused before stopped. The fourth service, playerctld,
        // must not be listed.
        EXPECT_TRUE(isTold({"1 2 Tune", "0 1 Page", "2 0 "}));
        spotify.play("Song");
        // Both play now, and the one that started last is expected first.
        EXPECT_TRUE(isTold({"2 2 Song", "1 2 Tune", "0 1 Page"}));
        spotify.play("");
        // With an empty title the file name from the track's address steps in, with %20 turned
        // back into a space.
        EXPECT_TRUE(isTold({"2 2 A tune.mp3", "1 2 Tune", "0 1 Page"}));
    }
    // The three players are gone with the block, and their rows have to go too.
    EXPECT_TRUE(isTold({"1 2 Tune"}));
}

// Walks through the choice of the player for a command: one that plays goes first, then the one
// that played last, and one that can't play is passed over. A command counts as sent even if the
// chosen player has no use for it.
TEST(MediaPlayers, TellsThePlayerThatThePersonMeans) {
    const auto players = MediaPlayers::create();
    EXPECT_FALSE(players->send(MediaCommand::PlayPause));
    SmallPlayer empty("a"), music("b"), video("c");
    empty.canPlay = false;
    // Changes a player and waits until the list shows the same state and abilities, as a command
    // sent earlier would be judged by old ones.
    const auto letPlay = [&](SmallPlayer &player, const char *status) {
        player.play("Song", status);
        const auto isKnown = [&] {
            return std::ranges::any_of(players->all(), [&](const MediaPlayer &known) {
                const char *states[] = {"Stopped", "Paused", "Playing"};
                // The dot makes the whole last part of the name count, and the QByteArray makes
                // this a comparison of text, not of pointers.
                return known.service.endsWith("." + player.name) && states[known.state] == QByteArray(status) &&
                       known.canPlay == player.canPlay && known.canGoNext == player.canGoNext;
            });
        };
        ASSERT_TRUE(waitUntil(isKnown));
    };
    // Who hears of it, and what.
    const auto told = [&](MediaCommand command) {
        EXPECT_TRUE(players->send(command));
        QString all;
        waitUntil([&] {
            for (SmallPlayer *player : {&empty, &music, &video})
                for (const QString &each : std::exchange(player->told, {}))
                    all += player->name + " " + each;
            return !all.isEmpty();
        });
        return all;
    };
    letPlay(empty, "Stopped");
    letPlay(video, "Stopped");
    EXPECT_EQ(told(MediaCommand::PlayPause), "b toggle") << "the first one has nothing to play";
    letPlay(video, "Playing");
    EXPECT_EQ(told(MediaCommand::NextTrack), "c next");
    letPlay(video, "Paused");
    letPlay(music, "Playing");
    // Music plays while the video is paused, so music is meant although the video was used before.
    EXPECT_EQ(told(MediaCommand::PlayPause), "b toggle");
    letPlay(music, "Paused");
    EXPECT_EQ(told(MediaCommand::PlayPause), "b toggle") << "it has played last";

    letPlay(video, "Playing");
    EXPECT_EQ(told(MediaCommand::PlayPause), "c toggle");
    // Changing the member tells nobody. The signal from the next letPlay gives the list a reason
    // to look again.
    video.canGoNext = false;
    letPlay(video, "Playing");
    EXPECT_TRUE(players->send(MediaCommand::NextTrack));
    // A "next" heard by either player would be collected here along with the toggle.
    EXPECT_EQ(told(MediaCommand::PlayPause), "c toggle") << "it has no next one, and the other isn't meant";
}

#include "MediaPlayersTest.moc"
