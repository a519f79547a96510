#pragma once

#include "Base/SlowWorker.h"
#include "Platform/Input/InputEvents.h"
#include "Platform/Windows/Clipboard.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"

// Writes what a person says at the caret: a preview while they talk, and then the final text in its place.
//
// The text belongs to the window in which they end. It comes as soon as that is in front and nobody is pressing
// anything. Once they have pressed anything, the preview is theirs: it stays, and the text is on the clipboard, as is
// what can't be written.
//
// Programs correct what is typed, so that another text stands there, and a longer or shorter one. There is a preview
// only where they tell which, and in terminals, which correct nothing: elsewhere, taking it back could take the
// person's own words.
//
// Usable from any thread.
class Dictation {
public:
    struct Talk; // what they say in one go
    using TalkPtr = std::shared_ptr<Talk>;

    Dictation(Clock &clock, Keyboard &input, RunningApplications &running, TextFocus &textFocus, Clipboard &clipboard)
        : clock(clock), input(input), running(running), textFocus(textFocus), clipboard(clipboard) {}
    ~Dictation() { end(); }

    TalkPtr beginTalk();
    void follow(Talk &talk); // with each piece of its sound
    void endTalk(Talk &talk);

    // Types what the next window of the recording adds, if a preview is still wanted.
    void preview(const TalkPtr &talk, const std::function<QString()> &understand);
    // Writes the final text, and calls `done` on the main thread: also when the text has to wait for its window.
    void write(const TalkPtr &talk, const QString &text, Queue::Job done);
    // Takes the preview back.
    void cancel(const TalkPtr &talk);

    // For the program's end: takes the preview back at once, and writes nothing from then on.
    void end();

    // Hear of it when a text could not be written. It is on the clipboard instead, if nobody has copied anything since.
    Listeners untyped;
    // Else that text, which is nowhere.
    QString lostText() const;

private:
    void writeAll();
    bool write(const TalkPtr &talk);
    void giveUpLate();
    void leaveOnClipboard(const Talk &talk);
    // Whether anybody has copied something since the person ended.
    bool hasCopied(const Talk &talk) const;
    bool isLeft() const { return !left.isEmpty() && clipboard.changeCount() == leftCopies; }
    bool prepare(const TalkPtr &talk);
    bool type(Talk &talk, qsizetype end);
    bool takeBack(const TalkPtr &talk);
    bool ask(const Queue::Job &question = [] {});

    Clock &clock;
    Keyboard &input;
    RunningApplications &running;
    TextFocus &textFocus;
    Clipboard &clipboard;

    mutable std::mutex mutex;
    QString lost; // with it

    // For the worker.
    TalkPtr previewed;        // the last one that was
    QList<TalkPtr> unwritten; // in the order in which they were said
    QString left;             // what is only on the clipboard, until somebody copies something else
    int leftCopies = 0;
    Clock::Duration leftTime = {};
    SlowWorker worker{clock, "dictation"};
    Timer patience;
    Subscription returns = worker.follow(running.changes, [this] { writeAll(); });
};
