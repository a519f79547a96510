#include "Voice/DictationWriter.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Base/Text.h"

void DictationWriter::typePreviewText(const QString &text, std::function<bool()> isWanted) {
    add([this, characters = charactersOf(text), isWanted]() mutable -> std::optional<Clock::Duration> {
        if (characters.isEmpty() || !isWanted())
            return {};
        const QString character = characters.takeFirst();
        const quint32 window = input.frontWindow();
        if (typedCharacterCount == 0)
            previewWindow = window;
        if (window == previewWindow) {
            input.typeText(character);
            ++typedCharacterCount;
        }
        return 90ms;
    });
}

void DictationWriter::eraseTypedCharacters() {
    add([this] { return eraseOne() ? std::optional<Clock::Duration>(15ms) : std::nullopt; });
}

void DictationWriter::deliverFinalText(const QString &text, std::function<void()> done) {
    eraseTypedCharacters();
    add([this, text, done]() -> std::optional<Clock::Duration> {
        if (!text.isEmpty())
            input.paste(text);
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

// No key waits behind others: by its turn, another window might be in front than now.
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

// False when there is no more to erase.
bool DictationWriter::eraseOne() {
    if (typedCharacterCount > 0 && input.frontWindow() != previewWindow)
        logLine("⚠️ Another window is in front: ", std::exchange(typedCharacterCount, 0),
                " characters of the preview stay");
    if (typedCharacterCount == 0)
        return false;
    for (const bool down : {true, false})
        input.postKey(KeyCodes::Delete, down, Modifiers());
    --typedCharacterCount;
    return true;
}
