#pragma once

#include "Base/Clock.h"
#include "Platform/Input/InputEvents.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"

#include <QStringList>

#include <deque>

// Writes into the program in front what a person dictates: a preview, and then the final text in its place. Does one
// thing after another, in the order in which it is asked to. Main thread only.
//
// Only what still stands before the caret can be taken back. Once anybody else has used the keyboard or the mouse, or
// gone to another window, the preview stays, and the final text comes without the words that stand there. What is
// selected when the person begins to talk gives way to the text, as if it were typed; what they select later does not.
//
// Programs correct what is typed, so that another text stands there, and a longer or shorter one. There is a preview
// only where they tell which, and in terminals, which correct nothing: elsewhere, taking it back could take the
// person's own words.
class DictationWriter {
public:
    DictationWriter(Clock &clock, Queue &main, Keyboard &input, const RunningApplications &running,
                    TextFocus &textFocus)
        : clock(clock), main(main), input(input), running(running), textFocus(textFocus) {}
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
    using Pause = std::optional<Clock::Duration>;
    using Task = std::function<Pause()>;

    void add(Task task);
    void goOn();

    void beginDraft();
    void protectSelection();
    bool isUntouched() { return draft && draft->isUntouched(); }

    // An answer of the program in front: there when the keys are through.
    template <class Value>
    using Answer = std::shared_ptr<std::optional<Value>>;
    Answer<TextFocus::Place> askForPlace();
    Pause read();
    void prove();

    void eraseAll();
    void write(const QString &key, QStringList then);

    Clock &clock;
    Queue &main;
    Keyboard &input;
    const RunningApplications &running;
    TextFocus &textFocus;

    std::deque<Task> tasks;
    Timer pause;
    QStringList typed;       // the characters of the preview that stand before the caret
    QStringList typedBefore; // before the last key
    Clock::Duration lastKey = Clock::Duration(0);
    quint32 previewWindow = 0;
    std::shared_ptr<InputEvents::Draft> draft; // while the person talks, and until their text is there

    bool hasPreview = true;                // this recording
    std::optional<TextFocus::Place> place; // of the preview. A terminal's is empty: there all stands as it was typed
    bool isProven = false;                 // that it tells the truth
    Answer<TextFocus::NewText> reading;    // that is on its way
    std::optional<QString> standing;       // what was read last of the preview; none when the program doesn't tell
    bool isAlone = false;                  // then
};
