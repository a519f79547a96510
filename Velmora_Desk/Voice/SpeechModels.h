#pragma once

#include "State/Preferences.h"
#include "Voice/WhisperCppService.h"

#include <stop_token>

// The speech models in use: a small one for the preview, and for the final text the one that the person has chosen.
// Not for two threads at once.
class SpeechModels {
public:
    // Loads no more once it is to stop.
    explicit SpeechModels(Preferences &preferences, const std::stop_token &stop = {})
        : preferences(preferences), stop(stop) {}

    // Loads what is missing, and what has been chosen since. Takes seconds.
    void loadModels();

    std::optional<WhisperCppService> whisperPartial, whisperFinal;

private:
    std::optional<WhisperCppService> load(const QString &path);
    bool useFinalModel(const QString &path);

    Preferences &preferences;
    const std::stop_token stop;
    QString currentFinalModelPath;
};
