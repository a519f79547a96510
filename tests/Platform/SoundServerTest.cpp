#include "Platform/Sound/SoundServer.h"
#include "Base/MainQueue.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <csignal>

namespace {

void control(const QString &command) { EXPECT_EQ(QProcess::execute("pactl", command.split(' ')), 0); }

} // namespace

class SoundServerTest : public testing::Test {
protected:
    void SetUp() override {
        control("set-default-sink speaker");
        control("set-default-source microphone");
        control("set-sink-mute speaker 0");
        control("set-source-mute microphone 0");
        control("set-sink-volume speaker 50%");
        ASSERT_TRUE(waitUntil([&] { return output.volume() == 0.5f; }));
        settle();
        changes = 0;
    }

    TestClock clock;
    MainQueue main;
    SoundServer server{clock, main};
    SoundOutput &output = server.output();
    SoundInput &input = server.input();
    int changes = 0;
    Subscription subscription = output.changes.add(main, [&] { ++changes; });
};

TEST_F(SoundServerTest, SetsWhatItReads) {
    EXPECT_FALSE(output.setVolume(0.25f));
    EXPECT_EQ(output.volume(), 0.25f);
    settle();
    EXPECT_FALSE(output.setMuted(true));
    EXPECT_TRUE(output.isMuted());
    EXPECT_FALSE(input.setMuted(true));
    EXPECT_TRUE(input.isMuted());
    settle();
    EXPECT_EQ(changes, 2);
}

TEST_F(SoundServerTest, HearsOfWhatOthersChange) {
    control("set-sink-volume speaker 130%");
    EXPECT_TRUE(waitUntil([&] { return output.volume() == 1.f && changes == 1; }));
    control("set-sink-mute speaker 1");
    EXPECT_TRUE(waitUntil([&] { return output.isMuted() && changes == 2; }));
    control("set-source-mute microphone 1");
    EXPECT_TRUE(waitUntil([&] { return input.isMuted(); }));
    settle();
    EXPECT_EQ(changes, 2);
}

TEST_F(SoundServerTest, KeepsTheBalance) {
    control("set-sink-volume speaker 80% 40%");
    ASSERT_TRUE(waitUntil([&] { return output.volume() > 0.7f; }));
    output.setVolume(0.4f);
    QProcess reading;
    reading.start("pactl", {"get-sink-volume", "speaker"});
    reading.waitForFinished();
    EXPECT_TRUE(QString(reading.readAll()).contains(QRegularExpression("front-left:.* 40% .*front-right:.* 20% ")));
}

TEST_F(SoundServerTest, FollowsTheDefaultOutput) {
    control("set-sink-volume headphones 30%");
    control("set-default-sink headphones");
    EXPECT_TRUE(waitUntil([&] { return changes == 1; }));
    EXPECT_NEAR(output.volume().value(), 0.3f, 0.001f);
    output.setVolume(0.6f);
    control("set-default-sink speaker");
    EXPECT_TRUE(waitUntil([&] { return output.volume() == 0.5f; }));
}

TEST_F(SoundServerTest, TellsWhetherAnythingPlays) {
    QProcess player;
    player.setStandardInputFile("/dev/zero");
    player.start("pacat", {"--playback"});
    EXPECT_TRUE(waitUntil([&] { return changes == 1 && output.isPlaying(); }));
    player.kill();
    player.waitForFinished();
    EXPECT_TRUE(waitUntil([&] { return changes == 2 && !output.isPlaying(); }));
}

TEST(SoundServer, ComesBackWhenTheServerDoes) {
    const QTemporaryDir folder;
    const QString socket = folder.filePath("sound");
    const QByteArray usual = qgetenv("PULSE_SERVER");
    qputenv("PULSE_SERVER", ("unix:" + socket).toUtf8());

    TestClock clock;
    MainQueue main;
    SoundServer server(clock, main);
    SoundOutput &output = server.output();
    EXPECT_FALSE(output.volume());
    EXPECT_TRUE(output.setMuted(true)) << "no error";

    for (const bool hangs : {false, true}) {
        QProcess process;
        // Not on the session bus, where the desktop's server has the name that each asks for.
        process.start("env", {"DBUS_SESSION_BUS_ADDRESS=unix:path=/nowhere", "pulseaudio", "-n", "--daemonize=no",
                              "--exit-idle-time=-1", "--use-pid-file=no", "-L", "module-null-sink", "-L",
                              "module-native-protocol-unix auth-anonymous=1 socket=" + socket});
        EXPECT_TRUE(waitUntil([&] {
            clock.advance(2s);
            return output.volume().has_value();
        }));
        if (hangs) {
            kill(process.processId(), SIGSTOP);
            EXPECT_EQ(output.setMuted(true), std::errc::timed_out);
            EXPECT_FALSE(output.volume());
        }
        process.kill();
        process.waitForFinished();
        EXPECT_TRUE(waitUntil([&] { return !output.volume(); }));
        QFile::remove(socket);
    }
    qputenv("PULSE_SERVER", usual);
}
