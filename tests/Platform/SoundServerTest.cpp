/*
 * The tests run SoundServer against a real PulseAudio or PipeWire process with two null outputs
 * and a microphone. OwnServer starts that process in a temporary folder and points the environment
 * at it, so that pactl and the code under test reach the same server. The tests change something
 * on one side, through pactl or through SoundOutput and SoundInput, and look for it on the other.
 * They also count the notifications of the output, which SetUp sets back to zero once the start
 * has settled.
 */
#include "Platform/Sound/SoundServer.h"
#include "Base/MainQueue.h"
#include "support/TestClock.h"
#include "support/TestFiles.h"

#include <gtest/gtest.h>

#include <QProcess>
#include <QRegularExpression>

#include <csignal>

namespace {

// Without a session manager: the computer's own may run, and takes its hardware.
constexpr auto pipeWire = R"(
context.properties = { core.daemon = true core.name = pipewire-0 support.dbus = false }
context.spa-libs = { audio.convert.* = audioconvert/libspa-audioconvert support.* = support/libspa-support }
context.modules = [
    { name = libpipewire-module-protocol-native }
    { name = libpipewire-module-metadata }
    { name = libpipewire-module-access }
    { name = libpipewire-module-adapter }
    { name = libpipewire-module-protocol-pulse args = { server.address = [ "unix:native" ] } }
]
context.objects = [
    { factory = metadata args = { metadata.name = default } }
    { factory = adapter args = { factory.name = support.null-audio-sink node.name = speaker
                                 media.class = Audio/Sink audio.position = [ FL FR ] } }
    { factory = adapter args = { factory.name = support.null-audio-sink node.name = headphones
                                 media.class = Audio/Sink audio.position = [ FL FR ] } }
    { factory = adapter args = { factory.name = support.null-audio-sink node.name = microphone
                                 media.class = Audio/Source/Virtual audio.position = [ FL FR ] } }
]
)";

// Returns what it prints.
QString run(const QString &program, const QStringList &arguments) {
    QProcess process;
    process.start(program, arguments);
    EXPECT_TRUE(process.waitForFinished());
    return process.readAllStandardOutput();
}

// The command is split at each space, so no single argument may contain one.
QString control(const QString &command) { return run("pactl", command.split(' ')); }

// A sound server in a folder of its own, whatever this computer uses.
class OwnServer {
public:
    // The environment has to be set before start(), because the server and each later pactl
    // inherit it.
    explicit OwnServer(bool isPipeWire) : isPipeWire(isPipeWire) {
        qputenv("XDG_RUNTIME_DIR", folder.path().toUtf8());
        qputenv("PULSE_SERVER", ("unix:" + folder.path() + "/pulse/native").toUtf8());
        start();
    }
    ~OwnServer() {
        stop();
        qputenv("XDG_RUNTIME_DIR", usualFolder);
        qputenv("PULSE_SERVER", usualServer);
    }

    void start() {
        if (isPipeWire)
            process.start("pipewire", {"-c", writeFile(folder.filePath("pipewire.conf"), pipeWire)});
        else
            // Not on the session bus, where the desktop's server has the name that each asks for.
            process.start("env", {"DBUS_SESSION_BUS_ADDRESS=unix:path=/nowhere", "pulseaudio", "-n", "--daemonize=no",
                                  "--exit-idle-time=-1", "--use-pid-file=no", "-L", "module-native-protocol-unix", "-L",
                                  "module-null-sink sink_name=speaker", "-L", "module-null-sink sink_name=headphones",
                                  "-L", "module-remap-source master=speaker.monitor source_name=microphone"});
        // The microphone is the last device in both setups, so once it answers, the outputs are
        // there too.
        EXPECT_TRUE(waitUntil([] { return control("get-source-mute microphone") == "Mute: no\n"; }));
        setDefault("sink", "speaker");
        setDefault("source", "microphone");
        // SetUp waits for this 50% as 0.5.
        control("set-sink-volume speaker 50%");
    }

    // A stopped process keeps its socket open but answers nothing, unlike one that has ended.
    void hang() const { kill(pid_t(process.processId()), SIGSTOP); }

    void stop() {
        // SIGKILL also ends a process that hang() has stopped.
        process.kill();
        process.waitForFinished();
    }

    // For "sink" and "speaker", PipeWire gets the key default.audio.sink with { "name": "speaker"
    // }, and PulseAudio gets set-default-sink speaker. The JSON contains spaces, so it goes
    // through run() as one argument and not through control().
    void setDefault(const QString &kind, const QString &device) const {
        if (isPipeWire)
            run("pw-metadata", {"0", "default.audio." + kind, "{ \"name\": \"" + device + "\" }", "Spa:String:JSON"});
        else
            control("set-default-" + kind + ' ' + device);
    }

    const bool isPipeWire;

private:
    const QTemporaryDir folder;
    // These are read before the constructor's body overwrites the variables, so the destructor can
    // put the old values back.
    const QByteArray usualFolder = qgetenv("XDG_RUNTIME_DIR"), usualServer = qgetenv("PULSE_SERVER");
    QProcess process;
};

} // namespace

// The order of the fields matters: own has the server running and the environment set before
// SoundServer is built, and changes exists before the subscription that counts into it.
// Destruction runs backwards, so the sound server process ends last.
class SoundServerTest : public testing::TestWithParam<const char *> {
protected:
    void SetUp() override {
        if (own.isPipeWire && !control("get-sink-volume speaker").contains(" 50% "))
            GTEST_SKIP() << "this PipeWire, such as 1.4.2, tells nobody of the volume of an output without hardware";
        ASSERT_TRUE(waitUntil([&] { return output.volume() == 0.5f; }));
        settle();
        changes = 0;
    }

    // The std::string makes this a comparison of text and not of pointers.
    OwnServer own{GetParam() == std::string("PipeWire")};
    TestClock clock;
    MainQueue main;
    SoundServer server{clock, main};
    SoundOutput &output = server.output();
    SoundInput &input = server.input();
    int changes = 0;
    Subscription subscription = output.changes.add(main, [&] { ++changes; });
};

INSTANTIATE_TEST_SUITE_P(With, SoundServerTest, testing::Values("PulseAudio", "PipeWire"),
                         [](const auto &server) { return server.param; });

TEST_P(SoundServerTest, SetsWhatItReads) {
    // The setters return an error, so false means success.
    EXPECT_FALSE(output.setVolume(0.25f));
    EXPECT_EQ(output.volume(), 0.25f);
    settle();
    EXPECT_FALSE(output.setMuted(true));
    EXPECT_TRUE(output.isMuted());
    EXPECT_FALSE(input.setMuted(true));
    EXPECT_TRUE(input.isMuted());
    settle();
    // One for the volume and one for the mute of the output. The microphone adds none, because the
    // subscription is to the output alone.
    EXPECT_EQ(changes, 2);
}

TEST_P(SoundServerTest, HearsOfWhatOthersChange) {
    control("set-sink-volume speaker 130%");
    // Readings end at 1, so 130% is read as 1.
    EXPECT_TRUE(waitUntil([&] { return output.volume() == 1.f && changes == 1; }));
    control("set-sink-mute speaker 1");
    EXPECT_TRUE(waitUntil([&] { return output.isMuted() && changes == 2; }));
    control("set-source-mute microphone 1");
    EXPECT_TRUE(waitUntil([&] { return input.isMuted(); }));
    settle();
    EXPECT_EQ(changes, 2);
}

TEST_P(SoundServerTest, KeepsTheBalance) {
    control("set-sink-volume speaker 80% 40%");
    ASSERT_TRUE(waitUntil([&] { return output.volume() > 0.7f; }));
    // The louder channel is what is read: 80% and 40% give more than 0.7, where their mean would
    // be 0.6. Setting 0.6 must then give 60% and 30%. The 0 in between silences both channels, so
    // their ratio of two to one has to survive a moment when the levels no longer show it.
    for (const float volume : {0.4f, 0.f, 0.6f})
        EXPECT_FALSE(output.setVolume(volume));
    EXPECT_TRUE(
        control("get-sink-volume speaker").contains(QRegularExpression("front-left:.* 60% .*front-right:.* 30% ")));
}

TEST_P(SoundServerTest, LeavesAnAmplifiedOutputAsItIsWhenToldWhatItReads) {
    control("set-sink-volume speaker 140%");
    ASSERT_TRUE(waitUntil([&] { return output.volume() == 1.f; }));
    // The output already reads as 1, so setting 1 must not pull the real 140% down to 100%.
    EXPECT_FALSE(output.setVolume(1));
    EXPECT_FALSE(output.setMuted(true));
    EXPECT_TRUE(control("get-sink-volume speaker").contains(" 140% "));
}

TEST_P(SoundServerTest, FollowsTheDefaultOutput) {
    control("set-sink-volume headphones 30%");
    own.setDefault("sink", "headphones");
    // Exactly one change: the new volume of the headphones was set while they were not yet the
    // default, and does not count.
    EXPECT_TRUE(waitUntil([&] { return changes == 1; }));
    EXPECT_NEAR(output.volume().value(), 0.3f, 0.001f);
    // This goes to the headphones, so the speaker still has its 50% when it becomes the default
    // again.
    output.setVolume(0.6f);
    own.setDefault("sink", "speaker");
    EXPECT_TRUE(waitUntil([&] { return output.volume() == 0.5f; }));
}

TEST_P(SoundServerTest, TellsWhetherAnythingPlays) {
    if (own.isPipeWire)
        GTEST_SKIP() << "it would take a session manager to connect the player";
    QProcess player;
    // Endless silence keeps the player running until it is killed, and shows that a silent stream
    // counts as playing too.
    player.setStandardInputFile("/dev/zero");
    player.start("pacat", {"--playback"});
    EXPECT_TRUE(waitUntil([&] { return changes == 1 && output.isPlaying(); }));
    player.kill();
    player.waitForFinished();
    EXPECT_TRUE(waitUntil([&] { return changes == 2 && !output.isPlaying(); }));
}

TEST_P(SoundServerTest, ComesBackWhenTheServerDoes) {
    const auto comesBack = [&] {
        return waitUntil([&] {
            // Each poll moves the test clock on by two seconds, so waits measured by that clock
            // pass without real time.
            clock.advance(2s);
            return output.volume().has_value();
        });
    };
    own.stop();
    EXPECT_TRUE(waitUntil([&] { return !output.volume(); }));
    EXPECT_TRUE(output.setMuted(true)) << "no error";
    own.start();
    EXPECT_TRUE(comesBack());

    own.hang();
    // The hung server has to be given up with an error, and after that its volume is no longer
    // reported, although the process still exists.
    EXPECT_EQ(output.setMuted(true), std::errc::timed_out);
    EXPECT_FALSE(output.volume());
    own.stop();
    own.start();
    EXPECT_TRUE(comesBack());
}
