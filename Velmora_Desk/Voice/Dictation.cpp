#include "Voice/Dictation.h"

#include "Voice/DictationWriter.h"

void Dictation::end() {
    worker.end();
    QStringList texts;
    for (const auto &writer : std::exchange(waiting, {}))
        texts += writer->text;
    texts.removeAll({});
    if (!texts.isEmpty())
        clipboard.put(texts.join(' '));
    if (const auto writer = std::exchange(previewing, {}))
        writer->takeBackNow();
}

void Dictation::finishWaiting() {
    for (const auto &writer : std::exchange(waiting, {}))
        writer->finish();
}

bool Dictation::awaitRelease() {
    // Where they are just selecting something, or using a shortcut, it looks again so much later.
    constexpr auto pressingPause = 50ms;
    while (awaitKeys()) {
        if (!input.isSomebodyPressing())
            return true;
        worker.pause(pressingPause);
    }
    return false;
}

bool Dictation::awaitKeys() {
    return worker.await([this](Queue::Job done) { input.afterKeys(std::move(done)); });
}

std::optional<TextFocus::Place> Dictation::findPlace() {
    return ask<TextFocus::Place>(
        [&running = running, &textFocus = textFocus] { return placeInFront(running, textFocus); });
}

std::optional<TextFocus::Place> Dictation::placeInFront(const RunningApplications &running, TextFocus &textFocus) {
    const auto front = running.frontmost();
    if (front && (front->isTerminal() || textFocus.isInTerminal(front->processId) == true))
        return TextFocus::Place();
    return front ? textFocus.notePlace(front->processId) : std::nullopt;
}

void Dictation::leaveOnClipboard(const QString &text) {
    if (text.isEmpty())
        return;
    clipboard.put(text);
    untyped.notify();
}
