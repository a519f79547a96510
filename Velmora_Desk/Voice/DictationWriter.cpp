#include "Voice/DictationWriter.h"

#include "Base/KeyCodes.h"
#include "Base/Text.h"

DictationWriter::~DictationWriter() {
    for (; typedCharacterCount > 0; --typedCharacterCount)
        pressDelete();
}

void DictationWriter::typePreviewText(const QString &text, std::function<bool()> isWanted) {
    add([this, characters = charactersOf(text), isWanted]() mutable -> std::optional<Clock::Duration> {
        if (characters.isEmpty() || !isWanted())
            return {};
        input.typeText(characters.takeFirst());
        ++typedCharacterCount;
        return 90ms;
    });
}

void DictationWriter::eraseTypedCharacters() {
    add([this]() -> std::optional<Clock::Duration> {
        if (typedCharacterCount == 0)
            return {};
        pressDelete();
        --typedCharacterCount;
        return 15ms;
    });
}

void DictationWriter::deliverFinalText(const QString &text, std::function<void()> done) {
    eraseTypedCharacters();
    add([this, text, done, isDelivered = false]() mutable -> std::optional<Clock::Duration> {
        if (std::exchange(isDelivered, true))
            return {};
        if (!text.isEmpty())
            pasteText(text);
        done();
        return Clipboard::pasteTime;
    });
}

// The first task stays in the list while it is at work.
void DictationWriter::add(Task task) {
    tasks.push_back(std::move(task));
    if (tasks.size() == 1)
        goOn();
}

void DictationWriter::goOn() {
    while (!tasks.empty()) {
        if (const auto delay = tasks.front()()) {
            pause = clock.after(*delay, main, [this] { goOn(); });
            return;
        }
        tasks.pop_front();
    }
}

void DictationWriter::pressDelete() {
    for (const bool down : {true, false})
        input.postKey(KeyCodes::Delete, down);
}

// The text stays on the clipboard.
void DictationWriter::pasteText(const QString &text) {
    clipboard.setText(text);
    for (const bool down : {true, false})
        input.postKey(*KeyCodes::of('V'), down, Modifier::Command);
}
