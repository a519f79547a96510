#include "Voice/Dictation.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Voice/Transcript.h"

namespace {

// A window that comes so long after the last key or button has come by itself.
constexpr auto goingTime = 1s;
// Who is writing presses the next key sooner than this.
constexpr auto writingTime = 500ms;
constexpr auto pressingPause = 50ms, typingPause = 90ms;
// Some desktops tell only since when nobody has touched anything, and the pointer may go on moving. Elsewhere a key may
// be stuck.
constexpr auto longestPress = 10s;
// Browsers tell of a key a moment after they have acted on it.
constexpr auto tellingTime = 1s;
// Who comes back later may have forgotten what they said.
constexpr auto longestAbsence = 5min;

} // namespace

struct Dictation::Talk {
    const std::shared_ptr<Keyboard::Draft> touches; // since its beginning
    std::atomic<quint32> window = 0;
    bool tellsFocus = false; // that window
    bool takesText = false;  // also when it doesn't tell
    std::atomic<bool> wantsPreview = false;
    Clock::Duration end = {};
    int copies = 0; // how often anybody had copied something by then

    // For the worker.
    QString preview = {}, text = {};
    qsizetype typed = 0; // of the preview
    Clock::Duration lastKey = {};
    std::shared_ptr<Keyboard::Draft> draft = {};
    TextFocus::Place place = {};                  // of the draft
    std::optional<TextFocus::NewText> there = {}; // what stood there when somebody last looked

    void look() { there = place ? place() : std::nullopt; }

    // Some editors take the keys in a hidden field, which tells nothing of their text, or forgets it.
    bool isShown() const { return there && there->text.left(1).toCaseFolded() == preview.left(1).toCaseFolded(); }

    void takeBack() {
        look();
        if (!there || typed == 0)
            return;
        const QString standing = there->isAlone && !isShown() ? preview.first(typed) : there->text;
        draft->type(QString(charactersOf(standing).size(), '\b'));
        typed = 0;
    }
};

Dictation::TalkPtr Dictation::beginTalk() {
    const auto talk = std::make_shared<Talk>(input.beginDraft());
    talk->wantsPreview = talk->touches->isPressed().has_value(); // else nobody knows whether it may be taken back
    follow(*talk);
    return talk;
}

// Who has just pressed something has gone to the window in front, and who talks where nothing can be written waits for
// one. All others come by themselves.
void Dictation::follow(Talk &talk) {
    const auto rest = talk.touches->restTime();
    const quint32 window = input.frontWindow();
    if (talk.takesText && (window == talk.window || rest.value_or(idleTime.get()) >= goingTime))
        return;
    const auto front = running.frontmost();
    if (talk.window.exchange(window) != window)
        talk.tellsFocus = front && textFocus.knows(front->processId);
    talk.takesText = front && (!talk.tellsFocus || textFocus.isIn(front->processId) != false);
}

void Dictation::endTalk(Talk &talk) {
    follow(talk);
    talk.wantsPreview = false;
    talk.end = clock.elapsed();
    talk.copies = clipboard.changeCount();
}

void Dictation::preview(const TalkPtr &talk, const std::function<QString()> &understand) {
    if (!talk->wantsPreview)
        return;
    worker.post([=, this, windowText = understand()] {
        const QString newText = mergePartialText(talk->preview, windowText);
        if (newText.isEmpty() || !talk->wantsPreview)
            return;
        talk->preview += newText + ' ';
        if (talk->typed == 0) {
            writeAll(); // what was said before
            if (!beginDraft(talk) || !talk->there || talk->draft->isPressed() != false)
                return;
            previewed = talk;
            type(*talk, charactersOf(talk->preview).first().size());
            if (!worker.await(tellingTime, [&] { return ask([talk] { talk->look(); }) && talk->isShown(); })) {
                talk->wantsPreview = false;
                takeBack(talk);
            }
        }
        // A word at a time: what the person writes meanwhile never follows half of one.
        for (bool goesOn = true; goesOn && talk->wantsPreview && talk->typed < talk->preview.size();)
            goesOn = type(*talk, talk->preview.indexOf(' ', talk->typed) + 1);
    });
}

void Dictation::write(const TalkPtr &talk, const QString &text, Queue::Job done) {
    worker.post([=, this] {
        if (!talk->takesText)
            follow(*talk);
        talk->text = text;
        unwritten += talk;
        writeAll();
        patience = worker.after(longestAbsence, [this] {
            for (const TalkPtr &talk : std::exchange(unwritten, {}))
                leaveOnClipboard(*talk);
        });
        input.afterKeys(done);
    });
}

void Dictation::cancel(const TalkPtr &talk) {
    talk->wantsPreview = false;
    worker.post([=, this] {
        takeBack(talk);
        previewed.reset();
    });
}

void Dictation::end() {
    worker.end();
    unwritten.clear();
    if (const auto talk = std::exchange(previewed, {}))
        input.askInFront([talk] { talk->takeBack(); });
}

void Dictation::writeAll() {
    for (const TalkPtr &talk : std::exchange(unwritten, {})) {
        if (!write(talk))
            unwritten += talk;
        else if (previewed == talk)
            previewed.reset();
    }
}

// False while it has to wait for its window.
bool Dictation::write(const TalkPtr &talk) {
    while (ask()) {
        const bool isInFront = input.frontWindow() == talk->window;
        const bool isTheirs = talk->typed > 0 && !(isInFront ? takeBack(talk) : talk->draft->isPressed() == false);
        if (isTheirs || !input.hasWindow(talk->window)) {
            leaveOnClipboard(*talk);
            return true;
        }
        if (!isInFront)
            return false;
        if (talk->text.isEmpty())
            return true;
        if (!beginDraft(talk))
            continue;
        // Some programs have text fields of their own kind, which they don't tell of.
        const auto front = running.frontmost();
        const bool hasField = !front || !talk->tellsFocus || textFocus.isIn(front->processId) != false;
        const bool isPassing = hasCopied(*talk) || !left.isEmpty();
        if (!hasField && isPassing) {
            leaveOnClipboard(*talk);
            return true;
        }
        if (isPassing)
            input.keepCopied();
        talk->draft->paste(written = talk->text);
        const bool isThrough = ask() && !talk->draft->isLate(), isTaken = hasField && input.hasFetchedText();
        if (isPassing)
            input.giveCopiedBack();
        if (isThrough && !isTaken)
            leaveOnClipboard(*talk);
        if (isThrough)
            return true;
    }
    return false; // this program ends
}

void Dictation::leaveOnClipboard(const Talk &talk) {
    if (talk.text.isEmpty())
        return;
    if (hasCopied(talk))
        return logLine("⚠️ A dictated text is not written: something else was copied since");
    const bool isMore = !left.isEmpty() && leftTime >= talk.end; // they have hardly had the time to paste that
    left = isMore ? left + ' ' + talk.text : talk.text;
    leftTime = clock.elapsed();
    clipboard.put(left);
    untyped.notify();
}

// Whether the clipboard holds something that anybody has copied since the person ended.
bool Dictation::hasCopied(const Talk &talk) {
    const QString copied = clipboard.text(); // a moment late, and empty when it was given back
    if (!copied.isEmpty() && copied != left && copied != written && clock.elapsed() - leftTime >= tellingTime)
        left.clear();
    return left.isEmpty() && copied != written && clipboard.changeCount() != talk.copies;
}

// Once nobody is pressing anything. False if another window is in front then.
bool Dictation::beginDraft(const TalkPtr &talk) {
    const auto start = clock.elapsed();
    const auto isPressing = [&] {
        if (const auto rest = talk->touches->restTime())
            return *rest < writingTime || (*rest < longestPress && input.isSomebodyPressing());
        return idleTime.get() < writingTime && clock.elapsed() - start < longestPress;
    };
    while (isPressing()) {
        if (!worker.pause(pressingPause))
            return false;
    }
    if (!ask() || input.frontWindow() != talk->window)
        return false;

    talk->draft = input.beginDraft();
    if (talk->touches->isPressed() != false) { // what they have selected since stays
        input.leaveSelection([&running = running, &textFocus = textFocus] {
            const auto front = running.frontmost();
            return front && textFocus.hasSelection(front->processId);
        });
    }
    const bool isNoted = ask([talk, &running = running, &textFocus = textFocus] {
        const auto front = running.frontmost();
        if (front && (front->isTerminal() || textFocus.isInTerminal(front->processId) == true)) // corrects nothing
            talk->place = [&talk = *talk] { return TextFocus::NewText{talk.preview.first(talk.typed)}; };
        else
            talk->place = front ? textFocus.notePlace(front->processId) : nullptr;
        talk->look();
    });

    // A page may drop the blank before the caret for what comes behind it. Typing it once more makes it stay.
    if (isNoted && talk->there && talk->there->mayLoseBlank) {
        talk->draft->type(" ");
        const bool isTyped = worker.await(tellingTime, [&] {
            return ask([talk] { talk->look(); }) && talk->there &&
                   !(talk->there->mayLoseBlank && talk->there->text.isEmpty());
        });
        if (isTyped && !talk->there->text.isEmpty()) // it was shown, and now there are two
            talk->draft->type("\b");
    }
    return isNoted;
}

// False when it must not go on.
bool Dictation::type(Talk &talk, qsizetype end) {
    const qsizetype before = std::exchange(talk.typed, end);
    const QString next = talk.preview.sliced(before, end - before);
    talk.draft->type(next);
    const bool goesOn = worker.pause(charactersOf(next).size() * typingPause) && ask();
    talk.lastKey = clock.elapsed();
    if (talk.draft->isLate())
        talk.typed = before;
    return goesOn && talk.typed == end;
}

// False when somebody has pressed something since it began: it stays.
bool Dictation::takeBack(const TalkPtr &talk) {
    if (talk->typed == 0)
        return true;
    worker.await(talk->lastKey + tellingTime - clock.elapsed(), [&] {
        return ask([talk] { talk->look(); }) && talk->there && talk->there->text == talk->preview.first(talk->typed);
    });
    ask([talk] { talk->takeBack(); });
    return ask() && talk->typed == 0 && !talk->draft->isLate();
}

// Waits until the program in front has done what all keys so far ask of it. False when this program ends.
bool Dictation::ask(const Queue::Job &question) {
    return worker.await([&](Queue::Job done) {
        input.askInFront([=] {
            question();
            done();
        });
    });
}
