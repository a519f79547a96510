#pragma once

#include "Base/Clock.h"
#include "Platform/Input/InputEvents.h"

#include <QStringList>

#include <deque>

// Writes into the program in front what a person dictates: a preview, and then the final text in its place. Does one
// thing after another, in the order in which it is asked to. Main thread only.
//
// Only what still stands before the caret can be taken back. Once anybody else has used the keyboard or the mouse, or
// gone to another window, the preview stays, and the final text comes without the words that stand there. What is
// selected when the person begins to talk gives way to the text, as if it were typed; what they select later does not.
class DictationWriter {
public:
    // `hasSelection` tells whether anything is selected in front. It may wait for that program, on a thread for that.
    DictationWriter(Clock &clock, Queue &main, Keyboard &input, std::function<bool()> hasSelection)
        : clock(clock), main(main), input(input), hasSelection(std::move(hasSelection)) {}
    ~DictationWriter() { end(); }

    // The person begins to talk.
    void begin();
    // Types one character after another, for as long as `isWanted`.
    void typePreviewText(const QString &text, std::function<bool()> isWanted);
    // Takes the preview back, pastes the text, if there is any, and calls `done`.
    void deliverFinalText(const QString &text, std::function<void()> done);
    void eraseTypedCharacters();

    // Takes back at once what stands there of a preview, and forgets what it was asked for.
    void end();

private:
    // Does the next part of its work and returns the pause before the part after it; none when it is done.
    using Task = std::function<std::optional<Clock::Duration>()>;

    void add(Task task);
    void goOn();
    void beginDraft();
    void protectSelection();
    bool isUntouched() { return draft && draft->isUntouched(); }
    void eraseAll();
    bool erase(qsizetype count);
    void write(const QString &key, QStringList then);

    Clock &clock;
    Queue &main;
    Keyboard &input;
    const std::function<bool()> hasSelection;

    std::deque<Task> tasks;
    Timer pause;
    QStringList typed;       // the characters of the preview that stand before the caret
    QStringList typedBefore; // before the last key
    quint32 previewWindow = 0;
    std::shared_ptr<InputEvents::Draft> draft; // while the person talks, and until their text is there
};
