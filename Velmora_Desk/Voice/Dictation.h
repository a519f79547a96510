#pragma once

#include "Base/SlowWorker.h"
#include "Platform/Input/IdleTime.h"
#include "Platform/Input/InputEvents.h"
#include "Platform/Windows/Clipboard.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"

class DictationWriter;

// What all that a person dictates has in common: the window in front, a thread, and the texts that wait.
struct Dictation {
    ~Dictation() { end(); }

    // For the program's end: takes back at once what stands there of a preview, leaves on the clipboard what waits, and
    // writes nothing from then on.
    void end();

    Clock &clock;
    Keyboard &input;
    const IdleTime &idleTime;
    RunningApplications &running;
    TextFocus &textFocus;
    Clipboard &clipboard;

    // Hear of it when a text is on the clipboard that isn't written, or not yet.
    Listeners untyped = {};

    // Whether a key was pressed for it within the last `time`.
    bool hasWrittenWithin(Clock::Duration time) const { return clock.elapsed() - lastKey.load() < time; }

    // All that follows is for the writers, on their thread. What waits returns false, or nothing, when the program
    // ends: nothing may be written then.

    // For the keys so far, and also for the person to hold nothing down.
    bool awaitKeys();
    bool awaitRelease();
    // Asks the program in front when that has done what all keys ask of it.
    template <class Value>
    std::optional<Value> ask(const std::function<std::optional<Value>()> &question) {
        const auto answer = std::make_shared<std::optional<Value>>();
        const bool hasCome = worker.await([&](Queue::Job done) {
            input.askInFront([=] {
                *answer = question();
                done();
            });
        });
        return hasCome ? *answer : std::nullopt;
    }
    // Where the next text would be written. A terminal's place is empty: there all stands as it was typed.
    std::optional<TextFocus::Place> findPlace();
    static std::optional<TextFocus::Place> placeInFront(const RunningApplications &running, TextFocus &textFocus);
    void leaveOnClipboard(const QString &text);

    std::atomic<Clock::Duration> lastKey = Clock::Duration(0);
    std::shared_ptr<DictationWriter> previewing = {};     // the last one that has
    QList<std::shared_ptr<DictationWriter>> waiting = {}; // for the person to come back
    SlowWorker worker{clock, "dictation"};
    Subscription returns = worker.follow(running.changes, [this] { finishWaiting(); });

private:
    void finishWaiting();
};
