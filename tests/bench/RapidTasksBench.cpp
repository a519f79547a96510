/*
 * Writes 200 rapid tasks into the database of a running program, through a connection of its own,
 * and measures the main thread's longest pause while their list is opened, filtered and scrolled.
 * Opening counts as done when the device has been told of the last task.
 */
#include "device/AnsweringDevice.h"
#include "Models/DefaultRapidTasks.h"
#include "Persistence/RapidTaskDBManager.h"
#include "scenarios/Program.h"
#include "support/CapturedLog.h"

#include <benchmark/benchmark.h>

namespace {

// "Task 0" to "Task 199", of seven steps each.
void storeTasks(const Program &program) {
    const CapturedLog quiet;
    DBCentralManager db(program.dataFolder() + "/VelmoraDataBase.db");
    QList<RapidTask> tasks(200, defaultRapidTasks(1).first());
    // The remainder spreads the tasks evenly: number 0 gets categoryId 1, number 4 gets 5, number
    // 5 gets 1 again, which makes 40 for each.
    for (qsizetype number = 0; number < tasks.size(); ++number)
        tasks[number].category = {
            .userId = 1, .rapidTask = QString("Task %1").arg(number), .categoryId = number % 5 + 1};
    RapidTaskDBManager(db).replaceAll(tasks);
}

} // namespace

// The main thread's longest pauses, in milliseconds.
static void listOf200RapidTasks(benchmark::State &state) {
    VirtualBus bus;
    AnsweringDevice device(bus);
    Program program;
    program.startAtHome(device);
    storeTasks(program);

    for ([[maybe_unused]] auto _ : state) {
        program.hover(ListItem("Rapid Tasks"));
        state.counters["open"] = program.longestPauseDuring([&] {
            program.click(ListItem("Rapid Tasks"));
            device.expect("Task 199");
        });
        program.click("Search");
        // The four BackSpaces take back the four typed characters, so the scrolling below starts
        // from the unfiltered list.
        state.counters["filter"] = program.longestPauseDuring([&] {
            program.type("k 19");
            program.press("BackSpace BackSpace BackSpace BackSpace");
        });
        state.counters["scroll"] = program.longestPauseDuring([&] { program.scroll("Task 0", 150); });
    }
    state.counters["limit"] = 50;
}
BENCHMARK(listOf200RapidTasks)->Iterations(1)->Unit(benchmark::kMillisecond);
