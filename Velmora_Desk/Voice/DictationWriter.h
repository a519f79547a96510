#pragma once

#include "Voice/Dictation.h"

#include <QStringList>

// Writes what a person says in one go into the window in which they talk: a preview, and then the final text in its
// place. All of them take turns on one thread. Usable from any thread.
//
// The text belongs where its preview stands, or where the person has ended. Who goes on elsewhere finds it there when
// they come back to that window, and their caret where they have left it; what they have copied meanwhile stays copied.
// While a window is in front that has come by itself, the text is on the clipboard, too.
//
// Once anybody else has used the keyboard or the mouse, or another window has come, the preview goes no further, and in
// the end what really stands there decides. If the person has only erased some of it, the final text takes its place as
// a whole. If they have written something of their own, the preview stays, and the text comes without the words that
// stand there. What is selected when the person begins to talk gives way to the text, as if it were typed; what they
// select later does not.
//
// Programs correct what is typed, so that another text stands there, and a longer or shorter one. There is a preview
// only where they tell which, and in terminals, which correct nothing: elsewhere, taking it back could take the
// person's own words.
class DictationWriter : public std::enable_shared_from_this<DictationWriter> {
public:
    explicit DictationWriter(Dictation &all) : all(all) {}

    // The person begins to talk, and ends.
    void begin();
    void endTalk();
    // Types what the next window of the recording adds.
    void typePreviewText(const QString &windowText);
    bool isPreviewWanted() const { return isWanted; }
    // Takes the preview back, pastes the text, if there is any, and calls `done` on the main thread: also when the text
    // has to wait for the person.
    void deliverFinalText(const QString &text, Queue::Job done);
    // Ends the preview, and takes it back. A final text may still come.
    void cancelPreview();

private:
    friend Dictation;

    void post(Queue::Job job);
    quint32 windowGoneTo() const;
    void follow(quint32 to);
    bool isElsewhere() const { return window && input.frontWindow() != window; }
    void finish();
    bool replacePreview();
    bool paste(const QString &missing);
    void protectSelection();
    void beginDraft() { draft = input.beginDraft(); }
    bool isUntouched() const { return draft && draft->isUntouched(); }

    bool write(const QString &keys, QStringList then, Clock::Duration pause);

    std::optional<TextFocus::NewText> read();
    void prove();
    void keepBlank(const std::optional<TextFocus::Place> &there);

    std::optional<Queue::Job> takeBack();
    void takeBackNow();
    void eraseAll();
    void eraseDownTo(qsizetype count);

    Dictation &all;
    Clock &clock = all.clock;
    Keyboard &input = all.input;
    const RunningApplications &running = all.running;
    TextFocus &textFocus = all.textFocus;
    SlowWorker &worker = all.worker;

    const Clock::Duration start = clock.elapsed();
    std::shared_ptr<Keyboard::Draft> sinceStart; // tells what the person has touched; none once the text waits
    std::atomic<bool> isWanted = true, hasEnded = false;
    std::atomic<quint32> window = 0;      // for the text; 0 while the person talks into no text field
    std::atomic<quint32> windowAtEnd = 0; // where they have ended, if elsewhere
    std::optional<TextFocus::Place> placeAtEnd;
    int copiedAtEnd = 0; // how often anybody had copied something

    // For the worker.
    std::shared_ptr<Keyboard::Draft> draft; // until the text is there
    std::optional<TextFocus::Place> place;  // of the text. A terminal's is empty: there all stands as it was typed
    bool hasPreview = true;                 // until a program hides what stands there
    QString understood;                     // for the preview
    QStringList typed;                      // its characters that stand before the caret
    QString text;                           // the final one
    Clock::Duration ready{};
};
