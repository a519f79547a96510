#include "device/AnsweringDevice.h"
#include "scenarios/Program.h"

#include <benchmark/benchmark.h>

using namespace std::chrono_literals;

namespace {

const QList<Control> mainRows = {ListItem("Personalize"), ListItem("Applications"), ListItem("Nav Swipe"),
                                 ListItem("Rapid Tasks"), ListItem("Inputs"),       ListItem("Home")};
const QList<Control> settingsRows = {ListItem("Accessibility"), ListItem("Connectivity"), ListItem("About product"),
                                     ListItem("Reset"), ListItem("Sound & Haptics")};

// For each screen: the milliseconds for which its making holds the main thread (limit 150), and then, left alone, its
// percent of a core (limit 1, unless something moves on it for good).
void showEachScreen(benchmark::State &state) {
    VirtualBus bus;
    AnsweringDevice device(bus);
    Program program;
    program.startAtHome(device);

    for ([[maybe_unused]] auto _ : state) {
        for (const Control &control :
             mainRows + QList<Control>{"Settings"} + settingsRows + QList<Control>{"User Profile"}) {
            const std::string row = control.name.toStdString();
            const QPoint place = program.areaOf(control).center();
            state.counters[row + " ms"] = program.longestPauseDuring([&] {
                program.clickAt(place);
                std::this_thread::sleep_for(2s);
            });
            const auto before = program.processorTime();
            std::this_thread::sleep_for(4s);
            state.counters[row + " %"] = 100.0 * (program.processorTime() - before) / 4s;
        }
    }
}
BENCHMARK(showEachScreen)->Iterations(1)->Unit(benchmark::kSecond);

// The megabytes that the program holds after twenty changes of screen, and after two hundred.
void changeScreens(benchmark::State &state) {
    VirtualBus bus;
    AnsweringDevice device(bus);
    Program program;
    program.startAtHome(device);
    QList<QPoint> icons;
    for (const Control &row : mainRows)
        icons += program.areaOf(row).topLeft() + QPoint(40, 30);

    for ([[maybe_unused]] auto _ : state) {
        for (int change = 1; change <= 200; ++change) {
            program.clickAt(icons[change % icons.size()]);
            std::this_thread::sleep_for(150ms);
            if (change % 90 == 20) // at the same screen
                state.counters["after " + std::to_string(change)] = double(program.memory()) / (1 << 20);
        }
    }
}
BENCHMARK(changeScreens)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
