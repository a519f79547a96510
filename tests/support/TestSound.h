#pragma once

#include "Platform/Sound/SoundInput.h"
#include "Platform/Sound/SoundOutput.h"

#include <QStringList>

// A sound output without sound. A test changes its fields, then calls `changes.notify()`; `asked` is what the program
// wanted, such as "volume 0.7" and "muted true".
struct TestSoundOutput : SoundOutput {
    std::optional<float> level = 0.5f;
    bool muted = false;
    bool playing = false;
    std::error_code refusal; // of everything asked, when set
    QStringList asked;

    std::optional<float> volume() const override { return level; }
    bool isMuted() const override { return muted; }
    bool isPlaying() const override { return playing; }

    std::error_code setVolume(float volume) override { return set("volume " + QString::number(volume), level, volume); }
    std::error_code setMuted(bool on) override { return set(on ? "muted true" : "muted false", muted, on); }

private:
    std::error_code set(const QString &wish, auto &field, auto value) {
        asked += wish;
        if (!refusal && std::exchange(field, value) != value)
            changes.notify();
        return refusal;
    }
};

// A microphone that hears nothing.
struct TestSoundInput : SoundInput {
    bool muted = false;
    std::error_code refusal;

    bool isMuted() const override { return muted; }
    std::error_code setMuted(bool on) override {
        if (!refusal)
            muted = on;
        return refusal;
    }
};
