#include "Voice/DictationWriter.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Voice/Transcript.h"

#include <unistd.h>

namespace {

// Where the person is just selecting something, or using a shortcut, it looks again so much later.
constexpr auto pressingPause = 50ms;
constexpr auto typingPause = 90ms, erasingPause = 15ms;
// Browsers tell of a key a moment after they have acted on it. What they tell counts once it is what was typed, or so
// long after the last key.
constexpr auto tellingTime = 1s;
constexpr auto tellingPause = 20ms;
// What the person has typed last is told when it hasn't changed for so long.
constexpr auto restingTime = 150ms;
// Who writes elsewhere presses the next key sooner than this.
constexpr auto writingTime = 500ms;
constexpr auto longestAbsence = 2s;
// So many empty lines the person may have begun behind the preview.
constexpr qsizetype mostNewLines = 3;

bool beginAlike(const QString &text, const QString &other) {
    const auto beginning = [](const QString &text) { return charactersOf(text).value(0).toCaseFolded(); };
    return beginning(text) == beginning(other);
}

} // namespace

void DictationWriter::begin() {
    worker.post([this] {
        if (!awaitKeys()) // they may lead to another window
            return;
        typed.clear();
        hasPreview = true;
        isGone = isSelectionTheirs = false;
        beginDraft();
        talkBegin = clock.elapsed();
        const auto front = running.frontmost();
        const bool isInText =
            front && (textFocus.isIn(front->processId) != false || !textFocus.knows(front->processId));
        window = isInText ? input.frontWindow() : 0;
    });
}

void DictationWriter::endTalk() {
    worker.post([this] { followPerson(); });
}

void DictationWriter::typePreviewText(const QString &text, std::function<bool()> isWanted) {
    worker.post([=, this] {
        if (typed.isEmpty()) {
            if (!hasPreview || !awaitRelease(isWanted))
                return;
            followPerson();
            if (isElsewhere())
                return;
            if (!window)
                window = input.frontWindow();
            protectSelection();
            place = findPlace();
            if (isElsewhere()) // who lets go of Alt and Tab is there a moment later
                return;
            keepBlank(place);
        }
        for (const QString &next : charactersOf(text)) {
            if (!hasPreview || !place || !isWanted() || !isUntouched())
                return;
            if (!write(next, typed + QStringList(next), typingPause))
                return;
            if (typed.size() == 1)
                prove();
        }
    });
}

void DictationWriter::deliverFinalText(const QString &text, std::function<void()> done) {
    worker.post([=, this] {
        takeBack();
        const bool isThere = awaitWindow();
        if (!awaitRelease())
            return;
        QString missing = isThere ? textAfter(typed.join(""), text) : text;
        if (isThere && !typed.isEmpty() && !missing.isEmpty() && !goToEnd())
            missing = textAfter(typed.join("") + ' ', text); // nothing goes on within its last word from elsewhere
        place.reset(); // what is left of the preview stays: the text follows it, and then the person's own words
        if (!missing.isEmpty() && !paste(missing, text))
            return;
        if (isUntouched()) {
            input.askInFront(goBack);
            press(KeyCodes::Right, stepsToCaret);
        }
        typed.clear();
        draft.reset();
        input.afterKeys(done);
    });
}

void DictationWriter::eraseTypedCharacters() {
    worker.post([this] {
        eraseAll(); // no text comes in its place: what the person has touched stays
        draft.reset();
    });
}

void DictationWriter::end() {
    worker.end();
    const QString preview = std::exchange(typed, {}).join("");
    if (preview.isEmpty() || !place || !isUntouched())
        return;
    input.askInFront([preview, draft = draft, place = *place] {
        const QString standing = place.read ? place.read().value_or(TextFocus::NewText()).text : preview;
        if (beginAlike(standing, preview))
            draft->type(QString(charactersOf(standing).size(), '\b'));
    });
}

// Who has touched nothing since the last key, or since they began to talk, hasn't gone to another window: it has come
// by itself. Where they have gone, the whole text comes; what stands of the preview stays.
void DictationWriter::followPerson() {
    if (!isElsewhere() || idleTime.get() >= clock.elapsed() - std::max(talkBegin, lastKey.load()))
        return;
    window = input.frontWindow();
    hasPreview = hasPreview && typed.isEmpty();
    typed.clear();
    place.reset();
}

// Whether the window for the text is in front, or soon again: some others only come for a moment.
bool DictationWriter::awaitWindow() {
    isGone = isGone || !worker.await(longestAbsence, [this] { return !isElsewhere(); });
    return !isGone;
}

// Call it before writing: the person may have selected something, which typing would replace.
void DictationWriter::protectSelection() {
    if (isUntouched() && !isSelectionTheirs)
        return;
    isSelectionTheirs = false;
    beginDraft();
    input.leaveSelection([&running = running, &textFocus = textFocus] {
        const auto front = running.frontmost();
        return front && textFocus.hasSelection(front->processId);
    });
}

bool DictationWriter::awaitRelease(const std::function<bool()> &isWanted) {
    while (isWanted() && awaitKeys()) {
        if (!input.isSomebodyPressing())
            return true;
        worker.pause(pressingPause);
    }
    return false;
}

bool DictationWriter::awaitKeys() {
    return worker.await([this](Queue::Job done) { input.afterKeys(std::move(done)); });
}

// One key at a time: whether it may still be pressed is checked right before it.
bool DictationWriter::write(const QString &key, QStringList then, Clock::Duration pause) {
    const QStringList before = std::exchange(typed, std::move(then));
    draft->type(key);
    lastKey = clock.elapsed();
    const bool goesOn = worker.pause(pause) && awaitKeys();
    lastKey = clock.elapsed();
    if (draft->isLate())
        typed = before;
    return goesOn;
}

// Asks the program in front when that has done what all keys ask of it. No answer when this program ends.
template <class Value>
std::optional<Value> DictationWriter::ask(const std::function<std::optional<Value>()> &question) {
    const auto answer = std::make_shared<std::optional<Value>>();
    const bool hasCome = worker.await([&](Queue::Job done) {
        input.askInFront([=] {
            *answer = question();
            done();
        });
    });
    return hasCome ? *answer : std::nullopt;
}

std::optional<TextFocus::Place> DictationWriter::findPlace() {
    return ask<TextFocus::Place>([&running = running, &textFocus = textFocus]() -> std::optional<TextFocus::Place> {
        const auto front = running.frontmost();
        if (!front)
            return std::nullopt;
        if (front->isTerminal() || textFocus.isInTerminal(front->processId) == true)
            return TextFocus::Place();
        return textFocus.notePlace(front->processId);
    });
}

// What stands there now of the preview. None when the program doesn't tell, or somebody else has touched something.
std::optional<TextFocus::NewText> DictationWriter::read() {
    const QString preview = typed.join("");
    while (isUntouched()) {
        const auto now = place->read ? ask(place->read) : TextFocus::NewText{preview, false};
        if (!now || now->text == preview || !hasWrittenWithin(tellingTime))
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

// Puts the whole `text` on the clipboard where what is missing of it can't be written.
bool DictationWriter::paste(const QString &missing, const QString &text) {
    while (true) {
        const bool isThere = awaitWindow();
        if (!awaitRelease())
            return false;
        const auto front = running.frontmost();
        if (!isThere || (front && front->processId == getpid())) {
            clipboard.put(text);
            untyped.notify();
            return true;
        }
        protectSelection();
        keepBlank(findPlace());
        if (isElsewhere())
            continue;
        draft->paste(missing);
        if (!awaitKeys())
            return false;
        if (!draft->isLate())
            return true;
    }
}

// A page may drop the blank before the caret for what comes behind it. Typing it once more makes it stay.
void DictationWriter::keepBlank(const std::optional<TextFocus::Place> &place) {
    auto now = place && place->read ? ask(place->read) : std::nullopt;
    if (!now || !now->mayLoseBlank)
        return;
    draft->type(" ");
    for (const auto start = clock.elapsed(); now && now->mayLoseBlank && now->text.isEmpty(); now = ask(place->read)) {
        if (clock.elapsed() - start >= tellingTime || !worker.pause(tellingPause))
            return;
    }
    if (now && !now->text.isEmpty()) // it was shown, and now there are two
        draft->type("\b");
}

void DictationWriter::takeBack() {
    stepsToCaret = 0;
    goBack = [] {};
    eraseAll();
    while (!typed.isEmpty() && !isUntouched() && recount())
        eraseAll();
    if (!typed.isEmpty())
        logLine("⚠️ ", typed.size(), " characters stay where the preview was");
}

// Once somebody has touched something, what really stands there decides. Returns whether it can still be taken back:
// only where the person has written nothing of their own.
bool DictationWriter::recount() {
    if (!awaitWindow() || !awaitRelease())
        return false;
    beginDraft();
    isSelectionTheirs = true;
    auto now = place && place->read ? readAtRest() : std::nullopt;
    // Perhaps they have only begun new lines behind the preview. These stay: in a chat, another Return would send it.
    qsizetype steps = 0;
    for (; now && now->isOnNewLine && steps < mostNewLines; ++steps) {
        press(KeyCodes::Left, 1);
        now = readAtRest();
    }
    QString standing = now ? now->text + now->behind : QString();
    const bool isOurs = now && isLeftOf(typed.join(""), standing) && goToEnd();
    if (isOurs) {
        const qsizetype newLine = standing.indexOf('\n', QString('.' + standing).trimmed().size() - 1);
        if (newLine >= 0) {
            const qsizetype behind = charactersOf(standing.sliced(newLine)).size();
            press(KeyCodes::Left, behind);
            steps += now->hasCaret ? behind : 0;
            standing.truncate(newLine);
        }
        stepsToCaret = steps;
    } else {
        press(KeyCodes::Right, steps);
    }
    if (now)
        typed = charactersOf(standing);
    return isOurs;
}

std::optional<TextFocus::NewText> DictationWriter::readAtRest() {
    for (auto last = ask(place->read);;) {
        if (!last || !worker.pause(restingTime))
            return std::nullopt;
        const auto now = ask(place->read);
        if (now == last)
            return now;
        last = now;
    }
}

// The person may have put the caret back into the preview, or elsewhere. False when it stays there, such as after they
// have erased it all to have the text in another place.
bool DictationWriter::goToEnd() {
    protectSelection();
    auto now = place && place->read ? ask(place->read) : std::nullopt;
    if (now && !now->hasCaret && !now->text.trimmed().isEmpty()) {
        do
            beginDraft();
        while (worker.pause(writingTime) && !isUntouched());
        goBack = ask<Queue::Job>(place->enter).value_or(goBack);
        worker.await(tellingTime, [&] { return !(now = ask(place->read)) || now->hasCaret; });
    } else if (now && !now->behind.isEmpty()) {
        press(KeyCodes::Right, charactersOf(now->behind).size());
        stepsToCaret = 0;
    }
    return !now || now->hasCaret;
}

void DictationWriter::press(quint16 arrow, qsizetype times) {
    if (times == 0)
        return;
    for (; times > 0; --times) {
        input.postKey(arrow, true, Modifiers());
        input.postKey(arrow, false, Modifiers());
    }
    if (awaitKeys())
        beginDraft();
    lastKey = clock.elapsed();
}

void DictationWriter::eraseAll() {
    if (typed.isEmpty())
        return;
    const auto standing = read();
    if (standing && beginAlike(standing->text, typed.first()))
        erase(standing->text);
    else if (standing && standing->isAlone)
        eraseDownTo(0); // such fields belong to editors for program code, which correct nothing
}

// Takes back what stands there of the preview. Where that isn't what was typed, the first half must have gone as
// counted before the rest goes.
void DictationWriter::erase(const QString &standing) {
    const bool isAsCounted = standing == typed.join("");
    typed = charactersOf(standing);
    const qsizetype count = typed.size();
    eraseDownTo(isAsCounted ? 0 : count / 2);

    const auto left = read();
    if (left && left->text.isEmpty()) {
        typed.clear();
    } else if (left && beginAlike(left->text, standing)) {
        if (charactersOf(left->text).size() < count)
            erase(left->text);
        else
            typed = charactersOf(left->text); // it takes none back
    }
}

void DictationWriter::eraseDownTo(qsizetype count) {
    while (typed.size() > count && isUntouched()) {
        if (!write("\b", typed.first(typed.size() - 1), erasingPause))
            return;
    }
}
