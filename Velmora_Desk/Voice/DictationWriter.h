#pragma once

#include "Base/Clock.h"
#include "Platform/Input/InputEvents.h"

#include <deque>

// Writes into the program in front what a person dictates: a preview, and then the final text in its place. Does one
// thing after another, in the order in which it is asked to. Main thread only.
class DictationWriter {
public:
    DictationWriter(Clock &clock, Queue &main, InputEvents &input) : clock(clock), main(main), input(input) {}
    ~DictationWriter() { end(); }

    // Types one character after another, for as long as `isWanted`. A preview belongs to the window in which it began:
    // while another one is in front, nothing is typed or erased.
    void typePreviewText(const QString &text, std::function<bool()> isWanted);
    void eraseTypedCharacters();
    // Takes the preview back, pastes the text, if there is any, and calls `done`.
    void deliverFinalText(const QString &text, std::function<void()> done);

    // Takes back at once what stands there of a preview, and forgets what it was asked for.
    void end();

private:
    // Does the next bit, and says after which pause it goes on; none when that was all.
    using Task = std::function<std::optional<Clock::Duration>()>;

    void add(Task task);
    void goOn();
    bool eraseOne();

    Clock &clock;
    Queue &main;
    InputEvents &input;

    std::deque<Task> tasks;
    Timer pause;
    int typedCharacterCount = 0;
    quint32 previewWindow = 0; // in which these stand
};
