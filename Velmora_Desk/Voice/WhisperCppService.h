#pragma once

#include "Voice/speech-bridge/speech-bridge.h"

#include <QString>

#include <memory>
#include <optional>
#include <stop_token>
#include <vector>

// Sound as the speech engine wants it: mono, from -1 to 1, so many samples a second.
using Samples = std::vector<float>;
constexpr size_t sampleRate = 16'000;

// The speech engine with one model. Not for two threads at once.
class WhisperCppService {
public:
    // None when there is no such file, or the engine can't load it.
    static std::optional<WhisperCppService> load(const QString &modelPath);

    // What is said in the samples; nothing when there is less than a second of them, and when it fails or is stopped.
    QString transcribe(const Samples &samples, std::stop_token stop) const;

private:
    using Context = std::unique_ptr<whisper_context, decltype(&speechBridgeFree)>;

    explicit WhisperCppService(Context ctx) : ctx(std::move(ctx)) {}

    Context ctx;
};
