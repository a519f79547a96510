#include "Voice/DictationWriter.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Voice/Transcript.h"

#include <unistd.h>

namespace {

constexpr auto typingPause = 90ms, erasingPause = 15ms;
// Browsers tell of a key a moment after they have acted on it. What they tell counts once it is what was typed, or so
// long after the last key.
constexpr auto tellingTime = 1s;
constexpr auto tellingPause = 20ms;
// Who is writing presses the next key sooner than this.
constexpr auto writingTime = 500ms;
// Some windows come by themselves only for so long.
constexpr auto shortAbsence = 2s;
// Who comes back later may have forgotten what they said: it doesn't write itself any more.
constexpr auto longestAbsence = 5min;

bool beginAlike(const QString &text, const QString &other) {
    const auto beginning = [](const QString &text) { return charactersOf(text).value(0).toCaseFolded(); };
    return beginning(text) == beginning(other);
}

} // namespace

void DictationWriter::begin() {
    sinceStart = input.beginDraft();
    input.askInFront([self = shared_from_this()] { // earlier keys may lead to another window
        const auto front = self->running.frontmost();
        if (front && (self->textFocus.isIn(front->processId) != false || !self->textFocus.knows(front->processId)))
            self->window = self->input.frontWindow();
        self->beginDraft();
    });
}

void DictationWriter::endTalk() {
    // A busy program may have told only meanwhile that the person talks into a text field.
    const auto front = running.frontmost();
    const bool isToldLate = !window && front && textFocus.isIn(front->processId) == true;
    windowAtEnd = isToldLate ? input.frontWindow() : windowGoneTo();
    copiedAtEnd = all.clipboard.changeCount();
    hasEnded = true;
    input.askInFront([self = shared_from_this()] {
        const quint32 last = self->windowAtEnd ? self->windowAtEnd : self->window;
        if (last && self->input.frontWindow() == last)
            self->placeAtEnd = Dictation::placeInFront(self->running, self->textFocus);
    });
}

void DictationWriter::typePreviewText(const QString &windowText) {
    post([=, this] {
        const QString newText = mergePartialText(understood, windowText);
        if (newText.isEmpty())
            return;
        understood += newText + ' ';
        if (typed.isEmpty()) {
            if (!hasPreview || !all.awaitRelease())
                return;
            if (!hasEnded)
                follow(windowGoneTo());
            if (isElsewhere())
                return;
            if (!window)
                window = input.frontWindow();
            protectSelection();
            place = all.findPlace();
            if (isElsewhere()) // who lets go of Alt and Tab is there a moment later
                return;
            keepBlank(place);
            all.previewing = shared_from_this();
        }
        for (QStringList left = charactersOf(newText + ' '); !left.isEmpty();) {
            if (!hasPreview || !place || !isWanted || !isUntouched())
                return;
            // A word at a time: what the person writes meanwhile never follows half of one.
            const QStringList next = left.first(typed.isEmpty() ? 1 : left.indexOf(" ") + 1);
            left.remove(0, next.size());
            if (!write(next.join(""), typed + next, next.size() * typingPause))
                return;
            if (typed.size() == 1)
                prove();
        }
    });
}

void DictationWriter::deliverFinalText(const QString &finalText, Queue::Job done) {
    post([=, this] {
        text = finalText;
        ready = clock.elapsed();
        follow(windowAtEnd);
        if (typed.isEmpty())
            place = placeAtEnd;
        finish();
        input.afterKeys(done);
    });
}

void DictationWriter::cancelPreview() {
    isWanted = false;
    post([this] {
        eraseAll(); // no text comes in its place: what the person has touched stays
        draft.reset();
    });
}

// Behind what `begin` and `endTalk` ask.
void DictationWriter::post(Queue::Job job) {
    worker.post([this, self = shared_from_this(), job = std::move(job)] {
        if (all.awaitKeys())
            job();
    });
}

// None where the person has touched no key and no button since they began to talk. Their pointer nearly always moves:
// another window has then come by itself.
quint32 DictationWriter::windowGoneTo() const {
    const bool hasPressed =
        !sinceStart || sinceStart->isPressed().value_or(all.idleTime.get() < clock.elapsed() - start);
    return hasPressed ? input.frontWindow() : 0;
}

// The whole text comes where the person has gone. What stands of the preview goes when they are back.
void DictationWriter::follow(quint32 to) {
    if (!to || to == window)
        return;
    if (!typed.isEmpty()) {
        const auto rest = std::make_shared<DictationWriter>(all);
        rest->window = window.load();
        rest->place = place;
        rest->typed = std::exchange(typed, {});
        all.waiting += rest;
        hasPreview = false;
    }
    window = to;
}

// Writes the final text, or has it wait for the person.
void DictationWriter::finish() {
    const bool hasGone = windowGoneTo();
    if (!hasGone)
        worker.await(shortAbsence, [this] { return !isElsewhere(); });
    while (all.awaitRelease() && !(text.isEmpty() && typed.isEmpty())) {
        const auto front = running.frontmost();
        if (isElsewhere() && input.hasWindow(window)) {
            if (!hasGone)
                all.leaveOnClipboard(text);
            draft.reset();
            sinceStart.reset();
            all.waiting += shared_from_this();
            return;
        }
        const bool isLate = typed.isEmpty() && clock.elapsed() - ready > longestAbsence;
        if (isElsewhere() || isLate || (front && front->processId == getpid()))
            return all.leaveOnClipboard(text);
        if (replacePreview())
            return;
    }
}

// False when somebody has touched something right before.
bool DictationWriter::replacePreview() {
    const auto goBack = takeBack();
    if (!all.awaitRelease())
        return true;
    if (!goBack) {
        all.leaveOnClipboard(text);
        return true;
    }
    const QStringList left = std::exchange(typed, {}); // it is the person's now
    const QString missing = textAfter(left.join(""), text);
    if (!missing.isEmpty() && !paste(missing)) {
        typed = left;
        return false;
    }
    if (missing != text)
        all.clipboard.put(text);
    if (isUntouched())
        input.askInFront(*goBack);
    draft.reset();
    return true;
}

bool DictationWriter::paste(const QString &missing) {
    protectSelection();
    keepBlank(all.findPlace());
    if (isElsewhere())
        return false;
    // Somebody may have gone elsewhere to copy what they want to paste here.
    const bool mayHaveCopied = windowGoneTo() && all.clipboard.changeCount() != copiedAtEnd;
    if (mayHaveCopied)
        input.keepCopied();
    draft->paste(missing);
    if (mayHaveCopied)
        input.giveCopiedBack();
    return !all.awaitKeys() || !draft->isLate();
}

// Call it before writing: the person may have selected something, which typing would replace.
void DictationWriter::protectSelection() {
    if (isUntouched())
        return;
    beginDraft();
    input.leaveSelection([self = shared_from_this()] {
        const auto front = self->running.frontmost();
        return front && self->textFocus.hasSelection(front->processId);
    });
}

// Whether the keys may still be pressed is checked right before them.
bool DictationWriter::write(const QString &keys, QStringList then, Clock::Duration pause) {
    const QStringList before = std::exchange(typed, std::move(then));
    draft->type(keys);
    all.lastKey = clock.elapsed();
    const bool goesOn = worker.pause(pause) && all.awaitKeys();
    all.lastKey = clock.elapsed();
    if (draft->isLate())
        typed = before;
    return goesOn;
}

// What stands there now of the preview. None when the program doesn't tell, or somebody else has touched something.
std::optional<TextFocus::NewText> DictationWriter::read() {
    const QString preview = typed.join("");
    while (isUntouched()) {
        const auto now = place->read ? all.ask(place->read) : TextFocus::NewText{preview, false};
        if (!now || now->text == preview || !all.hasWrittenWithin(tellingTime))
            return now;
        if (!worker.pause(tellingPause))
            break;
    }
    return std::nullopt;
}

// After the first character. Some editors take the keys in a hidden field, which tells nothing of their text: there
// that character goes again, and no preview comes.
void DictationWriter::prove() {
    const auto standing = read();
    hasPreview = standing && beginAlike(standing->text, typed.first());
    if (hasPreview || !standing)
        return;
    if (standing->text.isEmpty() && !standing->isAlone)
        typed.clear(); // the field doesn't take it
    else
        write("\b", {}, 0ms);
}

// A page may drop the blank before the caret for what comes behind it. Typing it once more makes it stay.
void DictationWriter::keepBlank(const std::optional<TextFocus::Place> &there) {
    auto now = there && there->read ? all.ask(there->read) : std::nullopt;
    if (!now || !now->mayLoseBlank)
        return;
    draft->type(" ");
    for (const auto typing = clock.elapsed(); now && now->mayLoseBlank && now->text.isEmpty();
         now = all.ask(there->read)) {
        if (clock.elapsed() - typing >= tellingTime || !worker.pause(tellingPause))
            return;
    }
    if (now && !now->text.isEmpty()) // it was shown, and now there are two
        draft->type("\b");
}

// Once somebody has touched something, what really stands there decides. `typed` is then what can't be taken back: the
// person has written something of their own. Returns what leads the caret back to where they have left it; none where
// it can't be brought to the text, such as in another tab.
std::optional<Queue::Job> DictationWriter::takeBack() {
    Queue::Job goBack = [] {};
    for (eraseAll(); !isUntouched() && place && place->read; eraseAll()) {
        auto now = all.ask(place->read);
        if (!now || (typed.isEmpty() && now->hasCaret && QString(now->text + now->behind).trimmed().isEmpty()))
            break;
        do
            beginDraft();
        while (worker.pause(writingTime) && draft->isPressed().value_or(false));
        if (!(now = all.ask(place->read)))
            break;

        // What they have written since they ended stays behind the text, as do the new lines that they may have begun
        // behind the preview: in a chat, another Return would send it.
        QString standing = now->text + now->behind;
        const qsizetype end =
            typed.isEmpty() ? 0 : standing.indexOf('\n', QString('.' + standing).trimmed().size() - 1);
        const qsizetype behind = end < 0 ? 0 : standing.size() - end;
        standing.chop(behind);
        if (!typed.isEmpty() && standing.trimmed().isEmpty()) { // perhaps to have the text in another place
            typed.clear();
            draft.reset();
            break;
        }
        if (!now->hasCaret || now->behind.size() != behind) {
            goBack =
                all.ask<Queue::Job>([enter = place->enter, behind] { return enter(int(behind)); }).value_or(goBack);
            worker.await(tellingTime, [&] { return !(now = all.ask(place->read)) || now->hasCaret; });
            if (now && !now->hasCaret)
                return std::nullopt;
        }
        const bool isLeft = isLeftOf(typed.join(""), standing);
        if (!typed.isEmpty())
            typed = charactersOf(standing);
        if (!isLeft)
            break;
    }
    return goBack;
}

void DictationWriter::takeBackNow() {
    const QString preview = std::exchange(typed, {}).join("");
    if (preview.isEmpty() || !place || !isUntouched())
        return;
    input.askInFront([preview, draft = draft, place = *place] {
        const QString standing = place.read ? place.read().value_or(TextFocus::NewText()).text : preview;
        if (isLeftOf(preview, standing))
            draft->type(QString(charactersOf(standing).size(), '\b'));
    });
}

// Where something else stands there than was typed, the first half must have gone as counted before the rest goes.
void DictationWriter::eraseAll() {
    const QString first = typed.value(0);
    for (qsizetype last = std::numeric_limits<qsizetype>::max(); place && !first.isEmpty();) {
        const auto standing = read();
        if (!standing)
            return;
        if (!beginAlike(standing->text, first)) {
            if (standing->isAlone) // such fields belong to editors for program code, which correct nothing
                eraseDownTo(0);
            else if (standing->text.isEmpty())
                typed.clear();
            return;
        }
        const bool isAsCounted = standing->text == typed.join("");
        typed = charactersOf(standing->text);
        if (typed.size() >= std::exchange(last, typed.size()))
            return; // it takes none back
        eraseDownTo(isAsCounted ? 0 : last / 2);
    }
}

void DictationWriter::eraseDownTo(qsizetype count) {
    while (typed.size() > count && isUntouched()) {
        const QStringList rest = typed.first(std::max(count, typed.lastIndexOf(" ", -2) + 1));
        const qsizetype gone = typed.size() - rest.size();
        if (!write(QString(gone, '\b'), rest, gone * erasingPause))
            return;
    }
}
