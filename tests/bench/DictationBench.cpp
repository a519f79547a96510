#include "bench/TimedPointer.h"
#include "device/AnsweringDevice.h"
#include "scenarios/Program.h"
#include "support/OtherProgram.h"
#include "Voice/RecordedSound.h"
#include "Voice/Speech.h"
#include "Voice/WhisperCppService.h"

#include <malloc.h>
#include <thread>

namespace {

constexpr auto previewTime = std::chrono::seconds(2);
// While the engine works, the preview goes, letter by letter: "hello world".
constexpr double takingBackTime = 11 * 15;

// The whole program and a virtual device.
struct Dictation {
    explicit Dictation(int seconds) : sound(Speech::silence(seconds - 1) + Speech::phrase("hello")) {
        program.installSpeech();
        program.makeProfile("Alice");
        device.plug();
        program.start({"--at-login"});
        device.expect("DateTimeData");
        editor.emplace("editor");
        device.expect(R"("openKeyboard":true)");
    }

    // Speaks, and lets the program finish the preview.
    void begin() {
        device.sendLine(Speech::startMarker);
        device.send(sound);
        std::this_thread::sleep_for(previewTime);
    }
    void end() { device.sendLine(Speech::stopMarker); }
    bool isPasted(std::chrono::duration<double> patience) { return device.expect("isAudioReceived", patience); }

    const QByteArray sound;
    VirtualBus bus;
    AnsweringDevice device{bus, "D1", {.isInStep = true}};
    Program program;
    std::optional<OtherProgram> editor; // which takes the text
};

} // namespace

// From the end of a recording of so many seconds to its text: how many milliseconds the program adds to the engine's
// own, or to those of taking back the preview, whichever are more. Half of the limit is the moment that it gives the
// editor to put the text in its place.
static void finishDictation(benchmark::State &state) {
    Dictation dictation(int(state.range(0)));
    const auto engine = WhisperCppService::load(Speech::model());
    RecordedSound recorded;
    recorded.appendPCM(dictation.sound);
    std::vector<double> ours, bare;
    for ([[maybe_unused]] auto _ : state) {
        dictation.begin();
        ours.push_back(millisecondsOf([&] {
            dictation.end();
            if (!dictation.isPasted(std::chrono::minutes(1)))
                std::abort();
        }));
        // The engine begins as it does in the program: on processors that have rested, and without the memory of its
        // last run. Each makes it slower, the memory by some 30 ms.
        malloc_trim(0);
        std::this_thread::sleep_for(previewTime);
        bare.push_back(std::max(takingBackTime, millisecondsOf([&] { engine->transcribe(recorded.samples, {}); })));
        state.SetIterationTime(ours.back() / 1000);
    }
    state.counters["added"] = percentile(ours, 50) - percentile(bare, 50);
    state.counters["limit"] = 100;
}
BENCHMARK(finishDictation)->Arg(4)->Arg(29)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(20);

// From a move on the bus to the pointer, in milliseconds: while the engine works on a final text, and when it rests.
static void movePointerWhileDictating(benchmark::State &state) {
    Dictation dictation(29);
    const TimedPointer pointer{dictation.device};
    std::vector<double> busy, resting;
    for ([[maybe_unused]] auto _ : state) {
        pointer.moveToTheLeft();
        dictation.begin();
        dictation.end();
        while (!dictation.isPasted(std::chrono::seconds(0)))
            busy.push_back(pointer.move());
        for (int i = 0; i < 50; ++i)
            resting.push_back(pointer.move());
    }
    for (const auto &[name, times] : {std::pair("busy", &busy), std::pair("resting", &resting)}) {
        state.counters[std::string(name) + " median"] = percentile(*times, 50);
        state.counters[std::string(name) + " 99%"] = percentile(*times, 99);
    }
}
BENCHMARK(movePointerWhileDictating)->Unit(benchmark::kMillisecond)->Iterations(40);
