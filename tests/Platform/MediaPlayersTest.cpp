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

public:
    explicit SmallPlayer(const QString &name)
        : name(name), bus(QDBusConnection::connectToBus(QDBusConnection::SessionBus, name)) {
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
        bus.send(change << "org.mpris.MediaPlayer2.Player" << QVariantMap{{"PlaybackStatus", status}} << QStringList());
    }

    QStringList told;

public Q_SLOTS:
    void PlayPause() { told += "toggle"; }
    void Next() { told += "next"; }

private:
    const QString name;
    QDBusConnection bus;
    QString status = "Stopped";
    QVariantMap track;
};

TEST(MediaPlayers, TellsWhatEachPlayerHasOpen) {
    const auto players = MediaPlayers::create();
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
    ASSERT_TRUE(isTold({"2 2 Tune"}));
    EXPECT_EQ(players->all()[0].artist, "One, Two");
    EXPECT_EQ(players->all()[0].album, "Album");
    {
        SmallPlayer browser("firefox.instance_1_2"), spotify("spotify"), repeater("playerctld");
        browser.play("Page", "Paused");
        EXPECT_TRUE(isTold({"1 1 Page", "2 2 Tune", "0 0 "}));
        spotify.play("Song");
        EXPECT_TRUE(isTold({"1 1 Page", "2 2 Tune", "0 2 Song"}));
        spotify.play("");
        EXPECT_TRUE(isTold({"1 1 Page", "2 2 Tune", "0 2 A tune.mp3"}));
    }
    EXPECT_TRUE(isTold({"2 2 Tune"}));
}

TEST(MediaPlayers, TellsThePlayerThatPlays) {
    const auto players = MediaPlayers::create();
    EXPECT_FALSE(players->send(MediaCommand::PlayPause));
    SmallPlayer quiet("a"), loud("b"), waiting("c");
    loud.play("Song");
    ASSERT_TRUE(waitUntil([&] {
        const QList<MediaPlayer> all = players->all();
        return all.size() == 3 && all[1].state == MediaPlayer::Playing;
    }));
    for (const auto command : {MediaCommand::PlayPause, MediaCommand::NextTrack})
        EXPECT_TRUE(players->send(command));
    EXPECT_TRUE(waitUntil([&] { return loud.told == QStringList({"toggle", "next"}); }));

    for (SmallPlayer *player : {&quiet, &loud, &waiting})
        player->play("Song", "Paused");
    ASSERT_TRUE(waitUntil([&] {
        const QList<MediaPlayer> all = players->all();
        return std::ranges::count(all, MediaPlayer::Paused, &MediaPlayer::state) == 3;
    }));
    EXPECT_TRUE(players->send(MediaCommand::PlayPause));
    EXPECT_TRUE(waitUntil([&] { return loud.told.size() == 3; })) << "another one goes on";
    EXPECT_EQ(quiet.told + waiting.told, QStringList());
}

#include "MediaPlayersTest.moc"
