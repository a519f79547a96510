#pragma once

#include "Voice/speech-bridge/speech-bridge.h"

#include <QString>

#include <memory>
#include <optional>
#include <span>
#include <stop_token>

// The speech engine with one model. Not for two threads at once.
class WhisperCppService {
public:
    // None when there is no such file, or the engine can't load it.
    static std::optional<WhisperCppService> load(const QString &modelPath);

    // Samples a second. Each is a number from -1 to 1.
    static constexpr size_t sampleRate = 16'000;

    // What is said in the samples; nothing when there is less than a second of them, and when it fails or is stopped.
    QString transcribe(std::span<const float> samples, std::stop_token stop) const;

private:
    using Context = std::unique_ptr<whisper_context, decltype(&speechBridgeFree)>;

    explicit WhisperCppService(Context ctx) : ctx(std::move(ctx)) {}

    Context ctx;
};
