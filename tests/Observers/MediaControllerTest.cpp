#include "Observers/MediaController.h"
#include "ObserverTest.h"
#include "support/TestMediaPlayers.h"
#include "support/TestSound.h"

class MediaControllerTest : public ObserverTest {
protected:
    using Player = MediaPlayer;

    void play(const QList<Player> &now) {
        players.players = now;
        players.changes.notify();
        settle();
    }
    void sound(bool on) {
        output.playing = on;
        output.changes.notify();
        settle();
    }
    // What the device was told since the last call, such as "Spotify App: Song, playing".
    QStringList told() {
        QStringList told;
        for (const QByteArray &line : take()) {
            const auto message = fromLine<MusicPlayerMediaModel>(line)->musicPlayerMediaData;
            EXPECT_EQ(message.musicplayerState, message.mediaData.isPlaying);
            told += message.mediaData.source + ": " + message.mediaData.trackTitle +
                    (message.mediaData.isPlaying ? ", playing" : "");
        }
        return told;
    }

    const Player spotify{Player::Spotify, Player::Playing, "Song", "Singer", "Album"};
    const Player other{Player::Other, Player::Playing, "Tune"};
    const Player page{Player::Browser, Player::Playing, "Clip - YouTube", "", "", "https://video.example/1"};
    const Player musicPage{Player::Browser, Player::Playing, "Hit", "", "", "https://music.example/1"};
    static Player paused(Player player) {
        player.state = Player::Paused;
        return player;
    }

    TestMediaPlayers players;
    TestSoundOutput output;
    MediaController controller{hub, clock, main, "music.example", players, output};
};

TEST_F(MediaControllerTest, BeginsAfterASecondWithAWholeMessage) {
    play({spotify});
    clock.advance(999ms);
    EXPECT_EQ(take(), QList<QByteArray>());
    clock.advance(1ms);
    EXPECT_EQ(take(),
              QList<QByteArray>({R"({"method":"create","dataType":"MusicPlayerMediaData","musicPlayerMediaData":)"
                                 R"({"musicplayerState":true,"mediaData":{"trackTitle":"Song","trackArtist":"Singer",)"
                                 R"("trackAlbum":"Album","isPlaying":true,"source":"Spotify App","isPrevious":false,)"
                                 R"("isNext":false,"trackDuration":"0.00","currentDuration":"0.00"}}})"}));
}

TEST_F(MediaControllerTest, ChoosesWhatToShow) {
    sound(true);
    clock.advance(1s);
    EXPECT_EQ(told(), QStringList({"None: No Track"}));
    Player untitled = other;
    untitled.title.clear();
    const struct {
        QList<Player> players;
        QStringList told;
    } steps[] = {
        {{}, {}},
        {{other, spotify}, {"Spotify App: Song, playing"}},
        {{page, paused(spotify)}, {"YouTube: Clip, playing"}}, // that is what the person hears
        {{paused(page), paused(spotify)}, {"YouTube: Clip"}},  // it has played last
        {{paused(spotify), paused(page)}, {"Spotify App: Song"}},
        {{paused(other), other}, {"Apple Music: Tune, playing"}},
        {{paused(other)}, {"None: No Track"}},
        {{untitled}, {"Apple Music: No Track, playing"}},
        {{paused(musicPage), page}, {"YouTube: Clip, playing"}},
        {{paused(musicPage), paused(page)}, {"Spotify Web: Hit"}},
        {{musicPage}, {"Spotify Web: Hit, playing"}},
        {{}, {}}, // a page stays after it has been closed
        {{other}, {"Apple Music: Tune, playing"}},
        {{}, {"None: No Track"}},
    };
    for (const auto &step : steps) {
        play(step.players);
        EXPECT_EQ(told(), step.told) << "step " << &step - steps;
    }
}

TEST_F(MediaControllerTest, ShowsAPageAsTheBrowserNamesIt) {
    clock.advance(1s);
    take();
    play({{Player::Browser, Player::Playing, "Half-Light - YouTube"}}); // at first it knows no more
    take();
    play({{Player::Browser, Player::Playing, "Half-Light", "The Band", "Dawn"}});
    const auto line = take().value(0);
    for (const char *part : {R"("trackTitle":"Half-Light")", R"("trackArtist":"The Band")", R"("trackAlbum":"Dawn")"})
        EXPECT_TRUE(line.contains(part)) << line.constData();
}

TEST_F(MediaControllerTest, BelievesTheBrowserAndAfterItTheSound) {
    sound(true);
    play({page});
    clock.advance(1s);
    EXPECT_EQ(told(), QStringList({"YouTube: Clip, playing"}));
    play({paused(page)});
    EXPECT_EQ(told(), QStringList({"YouTube: Clip"})) << "another program makes the sound";
    sound(false);
    play({page});
    clock.advance(5s);
    EXPECT_EQ(told(), QStringList({"YouTube: Clip, playing"})) << "it plays on another output";
    Player ended = page;
    ended.state = Player::Stopped;
    sound(true);
    play({ended});
    EXPECT_EQ(told(), QStringList({"YouTube: Clip"}));

    play({}); // the page is closed
    EXPECT_EQ(told(), QStringList({"YouTube: Clip, playing"}));
    sound(false);
    clock.advance(1400ms);
    sound(true);
    sound(false);
    clock.advance(1400ms);
    EXPECT_EQ(told(), QStringList());
    clock.advance(100ms);
    EXPECT_EQ(told(), QStringList({"YouTube: Clip"}));
    sound(true);
    EXPECT_EQ(told(), QStringList({"YouTube: Clip, playing"}));

    play({other});
    sound(false);
    clock.advance(5s);
    EXPECT_EQ(told(), QStringList({"Apple Music: Tune, playing"}));
}

TEST_F(MediaControllerTest, TellsEachNewDeviceWhatPlays) {
    controller.tellAnew();
    EXPECT_EQ(told(), QStringList());
    play({spotify});
    clock.advance(1s);
    hub.setReceiverActive(ReceiverType::usb, false);
    settle();
    play({paused(spotify)});
    hub.setReceiverActive(ReceiverType::usb, true);
    settle();
    told();
    controller.tellAnew();
    EXPECT_EQ(told(), QStringList({"Spotify App: Song"}));
}

TEST_F(MediaControllerTest, KnowsNoMusicServiceThatIsNotSet) {
    const MediaController unset(hub, clock, main, "", players, output);
    play({page});
    clock.advance(1s);
    EXPECT_EQ(told(), QStringList({"YouTube: Clip, playing", "YouTube: Clip, playing"}));
}

TEST(PageTitle, IsReadAsTitleArtistAndAlbum) {
    const struct {
        const char *page, *title, *artist, *album;
    } cases[] = {
        {"Singer - Song (Official) - YouTube", "Song", "Singer - Song", "Singer"},
        {"Song – YouTube", "Song", "Song", "Song"},
        {"Singer - Song Full Video | Film | Label", "Song", "Label", "Singer"},
        {"Song | Film | Label", "Song", "Label", "Film"},
        {"Half-Light - YouTube", "Half-Light", "Half-Light", "Half-Light"},
        {" - YouTube", "", "", ""},
        {"Song - Singer | Spotify", "Singer", "Song - Singer", "Song"},
    };
    for (const auto &[page, title, artist, album] : cases) {
        MediaData track{.trackTitle = page};
        readPageTitle(track);
        EXPECT_EQ(QStringList({track.trackTitle, track.trackArtist, track.trackAlbum}),
                  QStringList({title, artist, album}))
            << page;
    }
}
