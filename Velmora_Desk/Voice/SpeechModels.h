#pragma once

#include "State/Preferences.h"
#include "Voice/WhisperCppService.h"

// The speech models in use: a small one for the preview, and for the final text the one that the person has chosen.
// Not for two threads at once.
class SpeechModels {
public:
    explicit SpeechModels(Preferences &preferences) : preferences(preferences) {}

    // Loads what is missing, and what has been chosen since. Takes seconds.
    void loadModels();

    std::optional<WhisperCppService> whisperPartial, whisperFinal;

private:
    std::optional<WhisperCppService> load(const QString &path);
    bool useFinalModel(const QString &path);

    Preferences &preferences;
    QString currentFinalModelPath;
};
