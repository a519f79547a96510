#include "bench/TimedPointer.h"
#include "device/AnsweringDevice.h"
#include "scenarios/driver/TestAccount.h"
#include "scenarios/Program.h"

// What the calendar costs the hidden program, signed out and signed in at a service that never answers: pointer lines,
// the main thread's longest pause and quitting in milliseconds, and its memory in MB.
static void useSilentCalendar(benchmark::State &state) {
    const bool isSignedIn = state.range(0);
    VirtualBus bus;
    AnsweringDevice device{bus, "D1", {.isInStep = true}};
    const TimedPointer pointer{device};
    Program program;
    TestAccount account(program);
    account.service.answer = WebServer::silence;
    account.unlockSecretStore();
    program.makeProfile("Alice");
    device.plug();
    program.start({"--at-login"});
    device.expect("DateTimeData", std::chrono::minutes(1));
    if (isSignedIn) {
        device.sendLine(R"({"dataType":"calenderSyncTrigger"})");
        if (!device.expect("VerificationDone", std::chrono::minutes(1)))
            return state.SkipWithError("the sign-in has failed");
    }
    state.counters["memory"] = double(program.memory()) / 1e6;

    std::vector<double> moves;
    pointer.moveToTheLeft();
    state.counters["pause"] = program.longestPauseDuring([&] {
        for ([[maybe_unused]] auto _ : state) {
            device.sendLine(R"({"dataType":"calendarEventsRequest","startDate":"2031-05-06","endDate":"2031-05-07"})");
            for (int i = 0; i < 30; ++i)
                moves.push_back(pointer.move());
            QCoreApplication::processEvents();
        }
    });
    state.counters["move median"] = percentile(moves, 50);
    state.counters["move 99%"] = percentile(moves, 99);
    state.counters["quit"] = millisecondsOf([&] { program.quit(); });
}
BENCHMARK(useSilentCalendar)->ArgName("signedIn")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->Iterations(20);
