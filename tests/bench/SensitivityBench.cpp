#include "device/AnsweringDevice.h"
#include "scenarios/Program.h"

#include <benchmark/benchmark.h>

// The gyroscope's slider, which stores and sends at every move, is dragged for five seconds: the main thread's longest
// pause may be 50 ms. The program's folder lies in TMPDIR, which has to be on a disk.
static void dragSensitivity(benchmark::State &state) {
    VirtualBus bus;
    AnsweringDevice device(bus);
    Program program;
    program.startAtHome(device);
    program.click("Game");
    const Slider slider("Sensitivity");
    program.hover(slider);

    for (auto _ : state)
        state.counters["longest_pause_ms"] = program.longestPauseDuring(
            [&] { program.drag(slider.at(0.05, 0.5), slider.at(1.05, 0.5), std::chrono::seconds(5)); });
    if (!device.expect(R"("sensitivityValue":100)"))
        state.SkipWithError("the last value was not sent");
    state.counters["moves"] = double(program.console().count("Sending message: GyroscopeData"));
    program.quit();
}
BENCHMARK(dragSensitivity)->Iterations(1)->Unit(benchmark::kMillisecond);
