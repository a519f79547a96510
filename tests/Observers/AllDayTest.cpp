#include "Observers/BrightnessObserver.h"
#include "Observers/CalcStateListener.h"
#include "Observers/CursorMonitorService.h"
#include "Observers/GlobalFocusObserver.h"
#include "Observers/MediaController.h"
#include "Observers/ScreenTimeTracker.h"
#include "Observers/SystemMetricsService.h"
#include "Observers/VolumeObserver.h"

#include "ObserverTest.h"
#include "support/TestDatabase.h"
#include "support/TestDisplay.h"
#include "support/TestFiles.h"
#include "support/TestMediaPlayers.h"
#include "support/TestPointerWatcher.h"
#include "support/TestRunningApplications.h"
#include "support/TestSound.h"
#include "support/TestTextFocus.h"

#include <malloc.h>

namespace {

struct SomebodyThere : IdleTime {
    Clock::Duration get() const override { return 0s; }
};

} // namespace

// Hours at a busy computer, on which everything that can be reported changes every minute.
TEST_F(ObserverTest, ReportersNeedNoMoreMemoryAsTheDayGoesOn) {
#ifndef NDEBUG
    GTEST_SKIP() << "the sanitizers have a memory of their own";
#endif
    mallopt(M_ARENA_MAX, 1); // only the first arena is counted
    TestDatabase file;
    DBCentralManager db(file.path);
    ApplicationDBManager userApplications(db);
    ScreenTimeDBManager screenTimeTable(db);
    BrightnessDBManager brightnessTable(db);
    TestSoundOutput output;
    TestDisplay display;
    TestMediaPlayers players;
    TestRunningApplications running;
    TestTextFocus textFocus;
    TestPointerWatcher pointer;
    const SomebodyThere idleTime;
    const TestFiles files = {{"proc/stat", "cpu 10 0 0 90\ncpu0\n"},
                             {"proc/meminfo", "MemTotal: 100 kB\nMemAvailable: 50 kB\n"},
                             {"proc/net/dev", "eth0: 1 0 0 0 0 0 0 0 1\n"},
                             {"proc/net/route", "eth0\t0\n"},
                             {"proc/self/mounts", "root / ext4\n"}};
    const HostFigures figures(files.path());

    const MediaController media(hub, clock, main, "music.example", players, output);
    const BrightnessObserver brightness(hub, main, constants, display, brightnessTable);
    const VolumeObserver volume(hub, main, constants, output);
    CalcStateListener calculator(hub, clock, main, running);
    GlobalFocusObserver focus(hub, clock, main, constants, userApplications, running, textFocus, pointer);
    CursorMonitorService cursor(hub, clock, main, pointer);
    SystemMetricsService metrics(hub, clock, figures);
    ScreenTimeTracker screenTime(clock, idleTime, screenTimeTable);
    calculator.start();
    focus.startMonitoring();
    cursor.start();
    metrics.start();
    screenTime.start();

    qsizetype messages = 0;
    const auto spendHour = [&] {
        for (int minute = 0; minute < 60; ++minute) {
            output.setVolume((minute % 7) / 10.f);
            display.setBrightness((minute % 9) / 10.f);
            players.players = {{MediaPlayer::Other, MediaPlayer::Playing, "Song " + QString::number(minute)}};
            players.changes.notify();
            running.set({{.name = "Program " + QString::number(minute), .processId = minute, .hasVisibleWindow = true},
                         {.name = "Sums", .categories = {"Calculator"}, .hasVisibleWindow = true}},
                        minute % 2);
            textFocus.set(minute);
            pointer.leftClicks.notify();
            pointer.move();
            clock.advance(1min);
            messages += take().size();
            log.take();
            output.asked.clear();
            display.asked.clear();
        }
        return mallinfo2().uordblks;
    };
    const size_t morning = spendHour();
    for (int hour = 0; hour < 4; ++hour)
        spendHour();
    const size_t evening = spendHour();
    EXPECT_GT(messages, 6 * 60 * 5);
    EXPECT_LT(double(evening) - double(morning), 50'000) << "three bytes a second";
}
