#include "Voice/DictationWriter.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Voice/Transcript.h"

namespace {

// Where the person is just selecting something, or using a shortcut, it looks again so much later.
constexpr auto pressingPause = 50ms;

} // namespace

void DictationWriter::begin() {
    add([this]() -> std::optional<Clock::Duration> {
        typed.clear();
        beginDraft();
        return {};
    });
}

void DictationWriter::typePreviewText(const QString &text, std::function<bool()> isWanted) {
    add([this, characters = charactersOf(text), isWanted]() mutable -> std::optional<Clock::Duration> {
        if (characters.isEmpty() || !isWanted())
            return {};
        if (typed.isEmpty() && input.isSomebodyPressing())
            return pressingPause;
        if (typed.isEmpty())
            protectSelection();
        if (!isUntouched())
            return {};
        const QString next = characters.takeFirst();
        write(next, typed + QStringList(next));
        return 90ms;
    });
}

void DictationWriter::eraseTypedCharacters() {
    eraseAll();
    add([this]() -> std::optional<Clock::Duration> {
        draft.reset();
        return {};
    });
}

void DictationWriter::deliverFinalText(const QString &text, std::function<void()> done) {
    eraseAll();
    add([this, text, done, missing = std::optional<QString>()]() mutable -> std::optional<Clock::Duration> {
        if (missing && !draft->isLate())
            missing->clear();
        else if (input.isSomebodyPressing())
            return pressingPause;
        else if (!missing)
            missing = input.frontWindow() == previewWindow ? textAfter(typed.join(""), text) : text;
        if (!missing->isEmpty()) {
            protectSelection();
            draft->paste(*missing);
            return 0ms; // comes back to see whether the paste was in time
        }
        typed.clear();
        draft.reset();
        input.afterKeys(done);
        return {};
    });
}

void DictationWriter::end() {
    pause.cancel();
    tasks.clear();
    erase(typed.size());
}

// The first task stays in the list while it is at work.
void DictationWriter::add(Task task) {
    tasks.push_back(std::move(task));
    if (tasks.size() == 1)
        goOn();
}

// One key at a time: whether it may still be pressed is checked right before it.
void DictationWriter::goOn() {
    input.afterKeys([this] {
        if (tasks.empty()) // it has ended meanwhile
            return;
        if (draft && draft->isLate())
            typed = typedBefore;
        if (const auto delay = tasks.front()()) {
            pause = clock.after(*delay, main, [this] { goOn(); });
            return;
        }
        tasks.pop_front();
        if (!tasks.empty())
            goOn();
    });
}

void DictationWriter::beginDraft() {
    draft = input.beginDraft();
    previewWindow = input.frontWindow();
}

// Call it before writing: the person may have selected something, which typing would replace.
void DictationWriter::protectSelection() {
    if (isUntouched())
        return;
    beginDraft();
    input.leaveSelection(hasSelection);
}

void DictationWriter::eraseAll() {
    add([this] { return erase(1) ? std::optional<Clock::Duration>(15ms) : std::nullopt; });
}

// Erases the last `count` characters of the preview. False when there is no more to erase.
bool DictationWriter::erase(qsizetype count) {
    if (typed.isEmpty())
        return false;
    if (!isUntouched()) {
        logLine("⚠️ Somebody else has touched something: ", typed.size(), " characters of the preview stay");
        return false;
    }
    write(QString(count, '\b'), typed.first(typed.size() - count));
    return true;
}

void DictationWriter::write(const QString &key, QStringList then) {
    draft->type(key);
    typedBefore = std::exchange(typed, std::move(then));
}
