/*
 * Measures how long the main thread is held up while a user works with 20 or 500 applications:
 * installed ones to add, then the user's own. The whole program runs against a virtual device and
 * is clicked, typed into and scrolled, and the longest pause of each step becomes a counter.
 * "limit" stands beside them for comparison.
 */
#include "device/AnsweringDevice.h"
#include "scenarios/Program.h"

#include <benchmark/benchmark.h>

#include <QJsonArray>

namespace {

// The main thread's longest pause, in milliseconds. With few applications it shows what the drawing alone costs.
void addAmongApplications(benchmark::State &state) {
    VirtualBus bus;
    AnsweringDevice device(bus);
    Program program;
    // Starting at 100 gives every name three digits. "l 19" occurs in Tool 190 to Tool 199 among
    // 500, and in none among 20.
    for (int number = 100; number < 100 + state.range(0); ++number)
        program.installApplication(QString("Tool %1").arg(number));
    program.startAtHome(device);

    // Each step needs the view that the one before has left: the search is typed into the open
    // dialog, and four BackSpaces take its four characters back before the scrolling. Nothing here
    // closes the dialog, so there is just one iteration.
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

// The same on the screens that show a user's own applications.
void showOwnApplications(benchmark::State &state) {
    VirtualBus bus;
    AnsweringDevice device(bus);
    Program program;
    program.startAtHome(device);
    device.change("ApplicationData", [&](QJsonObject &message) {
        QJsonArray users = message["applicationDBModel"].toArray();
        QJsonObject user = users[0].toObject();
        QJsonArray applications = user["applications"].toArray();
        for (qint64 id = 1001; id <= 1000 + state.range(0); ++id)
            applications += QJsonObject{{"id", id},
                                        {"applicationId", id},
                                        {"isAvailable", false},
                                        {"shortCuts", QJsonArray()},
                                        {"pinToDrawer", false}};
        // JSON values are taken out as copies: the longer list must go back into the user, the
        // user into the array and the array into the message, or nothing changes.
        user["applications"] = applications;
        users[0] = user;
        message["applicationDBModel"] = users;
    });
    const ListItem one("App 1001");
    // A first visit outside the measurement, which also shows that the new applications have
    // arrived.
    program.click(ListItem("Applications"));
    program.hover(one);

    for ([[maybe_unused]] auto _ : state) {
        // Leaves the screen, so that the measured click has to bring the list up again.
        program.click(ListItem("Home"));
        state.counters["screen"] = program.longestPauseDuring([&] {
            program.click(ListItem("Applications"));
            program.hover(one);
        });
        state.counters["scroll"] = program.longestPauseDuring([&] { program.scroll(one, 30); });
        program.click(ListItem("Personalize"));
        state.counters["shelf"] = program.longestPauseDuring([&] {
            program.click("Application");
            program.hover("Add App 1001");
        });
    }
    state.counters["limit"] = 50;
}
BENCHMARK(showOwnApplications)->Arg(20)->Arg(500)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
