/*
 * Starts the program beside a simulated device, with 500 installed applications and one huge
 * photograph, and works through its Personalize screen with pointer and keys. Several measured
 * steps store the main thread's longest pause under a counter of their own. The steps build on one
 * another: the photograph that is added and cropped is the one looked for in the list afterwards,
 * so their order matters.
 */
#include "device/AnsweringDevice.h"
#include "scenarios/Program.h"
#include "support/TestFilePortal.h"

#include <benchmark/benchmark.h>

#include <QImage>

// The main thread's longest pauses, in milliseconds, and the megabytes that a photograph of 48 megapixels leaves
// behind.
static void personalizeScreen(benchmark::State &state) {
    const QTemporaryDir folder;
    const QString photograph = folder.filePath("Photograph.jpg");
    // At four bytes a pixel, 8000 times 6000 pixels take 192 MB once decoded, so a copy that
    // stayed behind would show clearly in megabytesKept.
    QImage(":/images/peaks.svg").scaled(8000, 6000).save(photograph);
    const TestFilePortal portal({photograph});

    VirtualBus bus;
    AnsweringDevice device(bus);
    Program program;
    for (int number = 0; number < 500; ++number)
        program.installApplication(QString("Tool %1").arg(number), "true");
    program.startAtHome(device);
    program.click(ListItem("Personalize"));

    const auto measure = [&](const char *name, const std::function<void()> &work) {
        state.counters[name] = program.longestPauseDuring(work);
    };
    // SkipWithError marks the run as failed but does not leave the function, so the later steps
    // still run.
    const auto waitFor = [&](const testing::AssertionResult &seen) {
        if (!seen)
            state.SkipWithError(seen.message());
    };
    for ([[maybe_unused]] auto _ : state) {
        program.hover("Audio on grid");
        measure("drag", [&] { program.drag("Audio on grid", "Lock on grid", std::chrono::seconds(2)); });

        program.click("Wallpaper");
        program.hover("Add from PC");
        const qsizetype before = program.memory();
        measure("openCropper", [&] {
            program.click("Add from PC");
            waitFor(program.sees("Resize"));
        });
        measure("saveCrop", [&] {
            program.press("Return");
            waitFor(testing::AssertionResult(program.says("Wallpaper send: ✅")));
        });
        program.scroll(ListItem("Prism"), 30);
        waitFor(program.sees(ListItem("Photograph")));
        state.counters["megabytesKept"] = double(program.memory() - before) / 1e6;

        program.scroll("Add from PC", -30);
        program.click("Wallpaper");
        program.click("Application");
        program.hover("Add applications");
        measure("openAddDialog", [&] {
            program.click("Add applications");
            waitFor(program.sees(Control("Add Tool 0").in("Add Applications")));
        });
        // Eleven of the names contain these letters: Tool 49 and Tool 490 to Tool 499.
        measure("search", [&] { program.type("Search", "l 49"); });
    }
    state.counters["limit"] = 50;
}
BENCHMARK(personalizeScreen)->Iterations(1)->Unit(benchmark::kMillisecond);
