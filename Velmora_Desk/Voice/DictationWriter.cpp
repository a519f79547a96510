#include "Voice/DictationWriter.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Voice/Transcript.h"

void DictationWriter::begin() {
    add([this]() -> std::optional<Clock::Duration> {
        typed.clear();
        watch();
        return {};
    });
}

void DictationWriter::typePreviewText(const QString &text, std::function<bool()> isWanted) {
    add([this, characters = charactersOf(text), isWanted]() mutable -> std::optional<Clock::Duration> {
        if (characters.isEmpty() || !isWanted())
            return {};
        if (typed.isEmpty())
            protectSelection();
        if (!isUntouched())
            return {};
        typed += characters.takeFirst();
        input.typeText(typed.last());
        ++ownTouches;
        return 90ms;
    });
}

void DictationWriter::eraseTypedCharacters() {
    erase();
    add([this]() -> std::optional<Clock::Duration> {
        touches.reset();
        return {};
    });
}

void DictationWriter::deliverFinalText(const QString &text, std::function<void()> done) {
    erase();
    add([this, text, done]() -> std::optional<Clock::Duration> {
        const bool isThere = input.frontWindow() == previewWindow;
        const QString missing = isThere ? textAfter(typed.join(""), text) : text;
        if (!missing.isEmpty()) {
            protectSelection();
            input.paste(missing);
        }
        typed.clear();
        touches.reset();
        input.afterKeys(done);
        return {};
    });
}

void DictationWriter::end() {
    pause.cancel();
    tasks.clear();
    while (eraseOne()) {
    }
}

// The first task stays in the list while it is at work.
void DictationWriter::add(Task task) {
    tasks.push_back(std::move(task));
    if (tasks.size() == 1)
        goOn();
}

// No key waits behind others: by its turn, somebody might have touched something.
void DictationWriter::goOn() {
    input.afterKeys([this] {
        if (tasks.empty()) // it has ended meanwhile
            return;
        if (const auto delay = tasks.front()()) {
            pause = clock.after(*delay, main, [this] { goOn(); });
            return;
        }
        tasks.pop_front();
        if (!tasks.empty())
            goOn();
    });
}

void DictationWriter::watch() {
    touches = input.watchTouches();
    ownTouches = 0;
    previewWindow = input.frontWindow();
}

bool DictationWriter::isUntouched() {
    if (touches && touches->count() != ownTouches) {
        touches.reset();
        if (!typed.isEmpty())
            logLine("⚠️ Somebody is at work there: ", typed.size(), " characters of the preview stay");
    }
    return touches != nullptr;
}

// Before anything is written where the person may have selected something meanwhile.
void DictationWriter::protectSelection() {
    if (isUntouched())
        return;
    watch();
    input.beforeNextKeys(leaveSelection);
}

void DictationWriter::erase() {
    add([this] { return eraseOne() ? std::optional<Clock::Duration>(15ms) : std::nullopt; });
}

// False when there is no more to erase.
bool DictationWriter::eraseOne() {
    if (typed.isEmpty() || !isUntouched())
        return false;
    for (const bool down : {true, false})
        input.postKey(KeyCodes::Delete, down, Modifiers());
    ownTouches += 2;
    typed.removeLast();
    return true;
}
