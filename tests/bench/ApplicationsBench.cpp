#include "device/AnsweringDevice.h"
#include "scenarios/Program.h"

#include <benchmark/benchmark.h>

namespace {

// The main thread's longest pause, in milliseconds. With few applications it shows what the drawing alone costs.
void addAmongApplications(benchmark::State &state) {
    VirtualBus bus;
    AnsweringDevice device(bus);
    Program program;
    for (int number = 100; number < 100 + state.range(0); ++number)
        program.installApplication(QString("Tool %1").arg(number));
    program.startAtHome(device);

    for ([[maybe_unused]] auto _ : state) {
        state.counters["screen"] = program.longestPauseDuring([&] {
            program.click(ListItem("Applications"));
            program.hover("Add application");
        });
        state.counters["dialog"] = program.longestPauseDuring([&] {
            program.click("Add application");
            program.hover("Add Tool 100");
        });
        state.counters["search"] = program.longestPauseDuring([&] {
            program.type("l 19");
            program.press("BackSpace BackSpace BackSpace BackSpace");
        });
        state.counters["scroll"] = program.longestPauseDuring([&] { program.scroll("Installed applications", 150); });
    }
    state.counters["limit"] = 50;
}
BENCHMARK(addAmongApplications)->Arg(20)->Arg(500)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
