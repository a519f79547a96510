#include "Voice/SpeechModels.h"

#include "Base/Log.h"
#include "Platform/Files/Places.h"
#include "Voice/ModelTrial.h"
#include "Voice/VoiceModelDownloadService.h"

namespace {

constexpr auto name = "#####-----AudioDataHandler----";

} // namespace

void SpeechModels::loadModels() {
    if (!whisperPartial)
        whisperPartial = load(Places::installedFile("ggml-tiny-q8_0.bin"));
    if (!whisperPartial)
        logLine(name, "⚠️ tiny model missing from bundle — partials disabled");

    const auto accuracy = preferences.value<QString>("selectedAccuracy", "Rapid");
    const QString baseModel = Places::installedFile("ggml-base-q8_0.bin");
    const QString downloaded = VoiceModelDownloadService::modelFile(accuracy);
    const QString chosen = downloaded.isEmpty() ? baseModel : downloaded;
    // One that was refused isn't tried at each recording, but after a restart: perhaps there was no memory for it.
    if (whisperFinal && (chosen == currentFinalModelPath || ModelTrial::isRefused(chosen, preferences)))
        return;
    if (useFinalModel(chosen))
        return logLine(name, "🔄 Loaded final model: ", chosen);
    logLine(name, "⚠️ Final model for '", accuracy, "' not available — falling back to bundled base model");
    if (!whisperFinal)
        useFinalModel(baseModel);
}

std::optional<WhisperCppService> SpeechModels::load(const QString &path) {
    const bool isSound = ModelTrial::isPassed(path, preferences, stop);
    return isSound && !stop.stop_requested() ? WhisperCppService::load(path) : std::nullopt;
}

// The model in use stays when this one can't be loaded.
bool SpeechModels::useFinalModel(const QString &path) {
    auto model = load(path);
    if (!model)
        return false;
    whisperFinal = std::move(model);
    currentFinalModelPath = path;
    return true;
}
