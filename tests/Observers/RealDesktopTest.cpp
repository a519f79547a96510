#include "Observers/BrightnessObserver.h"
#include "Observers/CalcStateListener.h"
#include "Observers/ClipboardMonitor.h"
#include "Observers/CursorMonitorService.h"
#include "Observers/GlobalFocusObserver.h"
#include "Observers/MediaController.h"
#include "Observers/ScreenTimeTracker.h"
#include "Observers/SystemMetricsService.h"
#include "Observers/VolumeObserver.h"

#include "Base/SystemClock.h"
#include "ObserverTest.h"
#include "Platform/Sound/SoundServer.h"
#include "support/OtherProgram.h"
#include "support/TestDatabase.h"
#include "support/TestDisplay.h"

#include <QEventLoop>
#include <QTimer>

#include <sys/resource.h>

// All reporters at work on a real desktop, in real time.
class RealDesktopTest : public ObserverTest {
protected:
    RealDesktopTest() {
        calculator.start();
        focus.startMonitoring();
        clipboardMonitor.start();
        cursor.start();
        metrics.start();
        screenTime.start();
        waitUntil([&] { return soundServer.output().volume().has_value(); });
        spend(1500ms);
    }

    void spend(std::chrono::milliseconds time) {
        QEventLoop loop;
        QTimer::singleShot(time, &loop, &QEventLoop::quit);
        loop.exec();
    }

    // Waits for a message that holds `part`.
    bool isTold(const QByteArray &part) {
        return waitUntil([&] {
            const auto lines = take();
            return std::any_of(lines.begin(), lines.end(), [&](const auto &line) { return line.contains(part); });
        });
    }

    SystemClock time;
    SoundServer soundServer{time, main};
    TestDisplay display;
    const std::unique_ptr<RunningApplications> running = RunningApplications::create();
    const std::unique_ptr<TextFocus> textFocus = TextFocus::create(time, main);
    const std::unique_ptr<PointerWatcher> pointer = PointerWatcher::create();
    const std::unique_ptr<MediaPlayers> players = MediaPlayers::create();
    const std::unique_ptr<IdleTime> idleTime = IdleTime::create();
    Clipboard clipboard;
    const HostFigures figures;
    TestDatabase file;
    DBCentralManager db{file.path};
    ApplicationDBManager userApplications{db};
    ScreenTimeDBManager screenTimeTable{db};
    BrightnessDBManager brightnessTable{db};

    MediaController media{hub, time, main, "music.example", *players, soundServer.output()};
    BrightnessObserver brightness{hub, main, constants, display, brightnessTable};
    VolumeObserver volume{hub, main, constants, soundServer.output()};
    CalcStateListener calculator{hub, time, main, *running};
    GlobalFocusObserver focus{hub, time, main, constants, userApplications, *running, *textFocus, *pointer};
    ClipboardMonitor clipboardMonitor{hub, time, main, clipboard};
    CursorMonitorService cursor{hub, time, main, *pointer};
    SystemMetricsService metrics{hub, time, figures};
    ScreenTimeTracker screenTime{time, *idleTime, screenTimeTable};
};

TEST_F(RealDesktopTest, TellsTheDeviceWhatHappens) {
    OtherProgram other("editor");
    EXPECT_TRUE(isTold(R"("applicationName":"editor","openShortcut":false,"openKeyboard":true)"));
    other.tell("copy hello");
    EXPECT_TRUE(isTold(R"("content":"hello")"));
    QProcess::execute("pactl", {"set-sink-volume", "speaker", "37%"});
    EXPECT_TRUE(isTold(R"("lapVolume":37,"lapMuted":false)"));
    QProcess::execute("pactl", {"set-sink-mute", "speaker", "1"});
    EXPECT_TRUE(isTold(R"("name":"Audio1x1Widget","type":"widget","isEnabled":true)"));
    QProcess::execute("xdotool", {"mousemove_relative", "5", "5"});
    EXPECT_TRUE(isTold("IdelDialogState"));
    other.tell("button");
    EXPECT_TRUE(isTold(R"("openKeyboard":false)"));
}

// What the idle program costs, `tests/footprint` measures. This finds whoever polls or spins, on a busy machine too.
TEST_F(RealDesktopTest, NobodyPollsOrSpinsWhileNothingHappens) {
#ifdef __SANITIZE_THREAD__
    GTEST_SKIP() << "the sanitizer's own thread polls";
#endif
    const auto usage = [] {
        rusage used;
        getrusage(RUSAGE_SELF, &used);
        return std::pair(used.ru_nvcsw, (used.ru_utime.tv_sec + used.ru_stime.tv_sec) * 1s +
                                            (used.ru_utime.tv_usec + used.ru_stime.tv_usec) * 1us);
    };
    const auto [wakingsBefore, spentBefore] = usage();
    spend(4s);
    const auto [wakings, spent] = usage();
    EXPECT_LT(wakings - wakingsBefore, 50);
    EXPECT_LT(spent - spentBefore, 400ms);
}
