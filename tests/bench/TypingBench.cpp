/*
 * Opens a text editor beside the program, lets the device send one long text to be typed, and
 * drags with the device's pointer while the typing goes on. It reports the main thread's longest
 * pause and the slowest of the twenty drags. The editor has to be in front before the text is
 * sent.
 */
#include "bench/TimedPointer.h"
#include "device/AnsweringDevice.h"
#include "scenarios/Program.h"

#include <thread>

using namespace std::chrono_literals;

// While the device has so many characters typed into another program, Latin ones or Chinese: the main thread's longest
// pause, and the longest that a click and a move of the device's pointer take.
static void typeLongText(benchmark::State &state) {
    VirtualBus bus;
    AnsweringDevice device(bus);
    Program program;
    program.startAtHome(device);
    QProcess editor;
    editor.setProcessEnvironment(program.environment);
    editor.start("env", {"-u", "XDG_DATA_DIRS", "mousepad"});
    device.expect(R"("applicationName":"Mousepad")");
    // The wait above ensures that the editor is the active window by now, which is the one that
    // getactivewindow hands on as %1.
    QProcess::execute("xdotool", {"getactivewindow", "mousemove", "--window", "%1", "200", "200"}); // on its page

    QString text;
    // The Latin text repeats its 26 letters, while 600 Chinese characters all differ, since they
    // repeat only after 1000.
    for (int index = 0; index < state.range(0); ++index)
        text += QChar(state.range(1) ? u'一' + index % 1000 : u'a' + index % 26);
    const TimedPointer pointer{device};
    const auto drag = [&] {
        const int before = pointer.position();
        for (const QByteArray action : {"DRAG_DOWN:LEFT", "MOVE:1,0", "DRAG_UP"})
            device.sendLine(R"({"method":"trigger","dataType":"MouseData","action":")" + action + "\"}");
        // At most 2000 looks, a millisecond apart: a pointer that never moves costs some two
        // seconds and does not hang the bench.
        for (int look = 0; look < 2000 && pointer.position() == before; ++look)
            std::this_thread::sleep_for(1ms);
    };

    double slowestDrag = 0;
    for (auto _ : state) {
        state.counters["longest_pause_ms"] = program.longestPauseDuring([&] {
            device.sendLine(R"({"method":"typing","dataType":"KeyboardTypingData","typedKeys":")" + text.toUtf8() +
                            "\"}");
            for (int turn = 0; turn < 20; ++turn) {
                std::this_thread::sleep_for(100ms);
                slowestDrag = std::max(slowestDrag, millisecondsOf(drag));
            }
        });
    }
    state.counters["slowest_drag_ms"] = slowestDrag;
    program.quit();
    editor.kill();
    editor.waitForFinished();
}
BENCHMARK(typeLongText)->Args({1'000'000, false})->Args({600, true})->Iterations(1)->Unit(benchmark::kMillisecond);
