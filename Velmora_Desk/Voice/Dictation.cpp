#include "Voice/Dictation.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Voice/Transcript.h"

namespace {

// A window that comes so long after the last key or button has come by itself.
constexpr auto goingTime = 1s;
// Who is writing presses the next key sooner than this.
constexpr auto writingTime = 1s;
constexpr auto pressingPause = 50ms, typingPause = 90ms;
// Some desktops tell only since when nobody has touched anything, and the pointer may go on moving. Elsewhere a key may
// be stuck.
constexpr auto longestPress = 10s;
// Browsers tell of a key a moment after they have acted on it.
constexpr auto tellingTime = 1s;
constexpr auto longestAbsence = 5min;

} // namespace

struct Dictation::Talk {
    const std::shared_ptr<Keyboard::Draft> touches; // since its beginning
    std::atomic<quint64> window = 0;
    bool tellsFocus = false; // that window
    bool takesText = false;  // also when it doesn't tell
    std::atomic<bool> wantsPreview = false;
    Clock::Duration since = {}; // what they touched before doesn't count
    Clock::Duration end = {};
    int copies = 0;    // how often anybody had copied something by then
    QString cell = {}; // of a table, in which they were then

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
    talk->since = clock.elapsed();
    talk->wantsPreview = talk->touches->isPressed().has_value(); // else nobody knows whether it may be taken back
    follow(*talk);
    return talk;
}

// Who has just pressed something has gone to the window in front, and who talks where nothing can be written waits for
// one. All others come by themselves.
void Dictation::follow(Talk &talk) {
    const Clock::Duration rest = talk.touches->restTime();
    const quint64 window = input.frontWindow();
    if (talk.takesText && window != talk.window && rest >= goingTime)
        return;
    const auto front = running.frontmost();
    talk.cell = front && textFocus.isInTable(front->processId) ? textFocus.cellIn(front->processId) : QString();
    if (talk.takesText && window == talk.window)
        return;
    if (talk.window.exchange(window) != window) {
        const bool isOfFiles = front && (front->isFileManager() || !front->hasVisibleWindow); // which are drawn, too
        talk.tellsFocus =
            front && textFocus.knows(front->processId) && (isOfFiles || !textFocus.isInDrawing(front->processId));
    }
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
            if (!prepare(talk) || !talk->there || talk->draft->isPressed() != false)
                return;
            const auto front = running.frontmost();
            if (front && !textFocus.keysToLeaveSelection(front->processId).isEmpty()) { // which couldn't be taken back
                talk->wantsPreview = false;
                return;
            }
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
        if (!talk->takesText) {
            follow(*talk);
            talk->cell.clear(); // they have ended in none
        }
        talk->text = text;
        unwritten += talk;
        writeAll();
        giveUpLate();
        input.afterKeys(done);
    });
}

// Who comes back later may have forgotten what they said.
void Dictation::giveUpLate() {
    while (!unwritten.isEmpty() && clock.elapsed() - unwritten.first()->end >= longestAbsence)
        leaveOnClipboard(*unwritten.takeFirst());
    if (!unwritten.isEmpty())
        patience = worker.after(unwritten.first()->end + longestAbsence - clock.elapsed(), [this] { giveUpLate(); });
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
        if (!prepare(talk))
            continue;
        const auto front = running.frontmost();
        const qint64 process = front ? front->processId : 0;
        // They have gone on to another cell, which would lose what is in it, or write there.
        const bool isInTable = textFocus.isInTable(process) || !talk->cell.isEmpty();
        if (isInTable && textFocus.cellIn(process) != talk->cell) {
            leaveOnClipboard(*talk);
            return true;
        }
        if (hasCopied(*talk))
            input.keepCopied();
        talk->draft->paste(talk->text);
        const bool isThrough = ask() && !talk->draft->isLate();
        // Browsers fetch it also where nothing can be written.
        const bool isTaken = input.hasFetchedText() && (!talk->tellsFocus || textFocus.isIn(process) != false);
        const bool isPassing = hasCopied(*talk); // or while it was pasted
        if (isPassing)
            input.giveCopiedBack();
        if (isThrough && !isTaken)
            leaveOnClipboard(*talk);
        else if (!isPassing && isLeft() && lostText().isEmpty())
            clipboard.put(left);
        if (isThrough)
            return true;
    }
    return false; // this program ends
}

// What somebody has copied since stays there: then only the notice has the text.
void Dictation::leaveOnClipboard(const Talk &talk) {
    if (talk.text.isEmpty())
        return;
    const bool isMore = isLeft() && leftTime >= talk.end; // they have hardly had the time to paste or read that
    left = isMore ? left + ' ' + talk.text : talk.text;
    leftCopies = clipboard.changeCount();
    leftTime = clock.elapsed();
    const bool isLost = hasCopied(talk);
    if (!isLost)
        clipboard.put(left);
    {
        const std::lock_guard lock(mutex);
        lost = isLost ? left : QString();
    }
    untyped.notify();
}

QString Dictation::lostText() const {
    const std::lock_guard lock(mutex);
    return lost;
}

bool Dictation::hasCopied(const Talk &talk) const { return clipboard.changeCount() != talk.copies; }

// Waits until nobody is pressing anything, and makes the caret ready for a draft. False if another window is in front
// then.
bool Dictation::prepare(const TalkPtr &talk) {
    const auto start = clock.elapsed();
    const auto isPressing = [&] {
        const Clock::Duration rest = talk->touches->restTime();
        if (rest < writingTime)
            return talk->touches->isPressed().has_value() || clock.elapsed() - start < longestPress;
        return rest < longestPress && input.isSomebodyPressing();
    };
    while (isPressing()) {
        if (!worker.pause(pressingPause))
            return false;
    }
    if (!ask() || isPressing() || input.frontWindow() != talk->window)
        return false;

    talk->draft = input.beginDraft();
    const Clock::Duration rest = talk->touches->restTime();
    const bool isTouched = talk->touches->isPressed().value_or(rest < clock.elapsed() - talk->since);
    if (isTouched) { // what they have selected since stays
        input.leaveSelection([&running = running, &textFocus = textFocus] {
            const auto front = running.frontmost();
            return front ? textFocus.keysToLeaveSelection(front->processId) : QList<quint16>();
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
    talk->since = clock.elapsed(); // our own key may count as touching

    // A page may drop the blank before the caret for what comes behind it. Typing it once more makes it stay.
    if (isNoted && talk->there && talk->there->mayLoseBlank && talk->draft->isPressed() == false) {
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
