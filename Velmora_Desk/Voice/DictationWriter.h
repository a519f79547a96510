#pragma once

#include "Base/SlowWorker.h"
#include "Platform/Input/IdleTime.h"
#include "Platform/Input/InputEvents.h"
#include "Platform/Windows/Clipboard.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"

#include <QStringList>

// Writes what a person dictates into the window in which they talk: a preview, and then the final text in its place.
// Does one thing after another, in the order in which it is asked to, on a thread of its own. Usable from any thread.
//
// Once anybody else has used the keyboard or the mouse, or another window has come, the preview goes no further, and in
// the end what really stands there decides. If the person has only erased some of it, the final text takes its place as
// a whole. If they have written something of their own, the preview stays, and the text comes without the words that
// stand there. What is selected when the person begins to talk gives way to the text, as if it were typed; what they
// select later does not.
//
// The text belongs where the preview stands, also when the person has clicked elsewhere in that window: the caret then
// goes back there. When they go to another window before they end, all of it comes there. While one is in front that
// has come by itself, the text goes to the clipboard only.
//
// Programs correct what is typed, so that another text stands there, and a longer or shorter one. There is a preview
// only where they tell which, and in terminals, which correct nothing: elsewhere, taking it back could take the
// person's own words.
class DictationWriter {
public:
    DictationWriter(Clock &clock, Keyboard &input, const IdleTime &idleTime, const RunningApplications &running,
                    TextFocus &textFocus, Clipboard &clipboard)
        : clock(clock), input(input), idleTime(idleTime), running(running), textFocus(textFocus), clipboard(clipboard) {
    }
    ~DictationWriter() { end(); }

    // The person begins to talk, and ends.
    void begin();
    void endTalk();
    // Types one character after another, for as long as `isWanted`.
    void typePreviewText(const QString &text, std::function<bool()> isWanted);
    // Takes the preview back, pastes the text, if there is any, and calls `done` on the main thread.
    void deliverFinalText(const QString &text, std::function<void()> done);
    void eraseTypedCharacters();

    // Whether it has pressed a key within the last `time`.
    bool hasWrittenWithin(Clock::Duration time) const { return clock.elapsed() - lastKey.load() < time; }

    // Hear of it when a final text went to the clipboard only: another window is in front, or our own.
    Listeners untyped;

    // For the program's end: takes back at once what stands there of a preview, and writes nothing from then on.
    void end();

private:
    void beginDraft() { draft = input.beginDraft(); }
    void followPerson();
    bool isElsewhere() const { return window && input.frontWindow() != window; }
    bool awaitWindow();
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
    bool goToEnd();
    void press(quint16 arrow, qsizetype times);
    bool paste(const QString &missing, const QString &text);
    void keepBlank(const std::optional<TextFocus::Place> &place);
    void eraseAll();
    void erase(const QString &standing);
    void eraseDownTo(qsizetype count);

    Clock &clock;
    Keyboard &input;
    const IdleTime &idleTime;
    const RunningApplications &running;
    TextFocus &textFocus;
    Clipboard &clipboard;

    std::shared_ptr<InputEvents::Draft> draft; // while the person talks, and until their text is there
    quint32 window = 0;                        // for the text; 0 while the person talks into no text field
    bool isGone = false;                       // from the front, for longer than a moment
    QStringList typed;                         // the characters of the preview that stand before the caret
    qsizetype stepsToCaret = 0;                // from there to where the person has left it: they have begun new lines
    Queue::Job goBack = [] {};                 // to where they have clicked meanwhile
    bool isSelectionTheirs = false;            // made since the person began to talk
    Clock::Duration talkBegin = Clock::Duration(0);
    std::atomic<Clock::Duration> lastKey = Clock::Duration(0);
    bool hasPreview = true;                // this recording, until a program hides what stands there
    std::optional<TextFocus::Place> place; // of the preview. A terminal's is empty: there all stands as it was typed

    SlowWorker worker{clock, "dictation"};
};
