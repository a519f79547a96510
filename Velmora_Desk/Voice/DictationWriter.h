#pragma once

#include "Base/SlowWorker.h"
#include "Platform/Input/InputEvents.h"
#include "Platform/Windows/Clipboard.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"

#include <QStringList>

// Writes into the program in front what a person dictates: a preview, and then the final text in its place. Does one
// thing after another, in the order in which it is asked to, on a thread of its own. Usable from any thread.
//
// Once anybody else has used the keyboard or the mouse, or gone to another window, the preview goes no further, and in
// the end what really stands there decides. If the person has only erased some of it, the final text takes its place as
// a whole. If they have written something of their own, or are elsewhere, the preview stays, and the text comes without
// the words that stand there. What is selected when the person begins to talk gives way to the text, as if it were
// typed; what they select later does not.
//
// Programs correct what is typed, so that another text stands there, and a longer or shorter one. There is a preview
// only where they tell which, and in terminals, which correct nothing: elsewhere, taking it back could take the
// person's own words.
class DictationWriter {
public:
    DictationWriter(Clock &clock, Keyboard &input, const RunningApplications &running, TextFocus &textFocus,
                    Clipboard &clipboard)
        : clock(clock), input(input), running(running), textFocus(textFocus), clipboard(clipboard) {}
    ~DictationWriter() { end(); }

    // The person begins to talk.
    void begin();
    // Types one character after another, for as long as `isWanted`.
    void typePreviewText(const QString &text, std::function<bool()> isWanted);
    // Takes the preview back, pastes the text, if there is any, and calls `done` on the main thread.
    void deliverFinalText(const QString &text, std::function<void()> done);
    void eraseTypedCharacters();

    // Hear of it when a final text went to the clipboard only: nothing is typed into our own window.
    Listeners untyped;

    // For the program's end: takes back at once what stands there of a preview, and writes nothing from then on.
    void end();

private:
    void beginDraft();
    void protectSelection();
    bool isUntouched() { return draft && draft->isUntouched(); }

    // These wait, and return false when the program ends: nothing may be written then.
    bool awaitKeys();
    bool awaitRelease(const std::function<bool()> &isWanted = [] { return true; });
    bool write(const QString &key, QStringList then, Clock::Duration pause);

    template <class Value>
    std::optional<Value> ask(const std::function<std::optional<Value>()> &question);
    std::optional<TextFocus::Place> findPlace();
    std::optional<TextFocus::NewText> read();
    void prove();

    void takeBack();
    bool recount();
    std::optional<TextFocus::NewText> readAtRest();
    void goToEnd();
    void press(quint16 arrow, qsizetype times);
    bool paste(const QString &text);
    void keepBlank(const std::optional<TextFocus::Place> &place);
    void eraseAll();
    void erase(const QString &standing);
    void eraseDownTo(qsizetype count);

    Clock &clock;
    Keyboard &input;
    const RunningApplications &running;
    TextFocus &textFocus;
    Clipboard &clipboard;

    std::shared_ptr<InputEvents::Draft> draft; // while the person talks, and until their text is there
    quint32 previewWindow = 0;
    QStringList typed;              // the characters of the preview that stand before the caret
    qsizetype stepsToCaret = 0;     // from there to where the person has left it: they have begun new lines
    bool isSelectionTheirs = false; // made since the person began to talk
    Clock::Duration lastKey = Clock::Duration(0);
    bool hasPreview = true;                // this recording, until a program hides what stands there
    std::optional<TextFocus::Place> place; // of the preview. A terminal's is empty: there all stands as it was typed

    SlowWorker worker{clock, "dictation"};
};
