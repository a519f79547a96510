#pragma once

#include "Base/Clock.h"
#include "Platform/Input/InputEvents.h"
#include "Platform/Windows/Clipboard.h"

#include <deque>

// Writes into the program in front what a person dictates: a preview, and then the final text in its place. Does one
// thing after another, in the order in which it is asked to. Main thread only.
class DictationWriter {
public:
    DictationWriter(Clock &clock, Queue &main, InputEvents &input, Clipboard &clipboard)
        : clock(clock), main(main), input(input), clipboard(clipboard) {}
    // Takes back what stands there of a preview.
    ~DictationWriter();

    // Types one character after another, for as long as `isWanted`.
    void typePreviewText(const QString &text, std::function<bool()> isWanted);
    void eraseTypedCharacters();
    // Takes the preview back, pastes the text, if there is any, and calls `done`.
    void deliverFinalText(const QString &text, std::function<void()> done);

private:
    // Does the next bit, and says after which pause it goes on; none when that was all.
    using Task = std::function<std::optional<Clock::Duration>()>;

    void add(Task task);
    void goOn();
    void pressDelete();
    void pasteText(const QString &text);

    Clock &clock;
    Queue &main;
    InputEvents &input;
    Clipboard &clipboard;

    std::deque<Task> tasks;
    Timer pause;
    int typedCharacterCount = 0;
};
