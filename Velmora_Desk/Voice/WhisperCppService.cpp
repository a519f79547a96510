#include "Voice/WhisperCppService.h"

#include "Base/Log.h"

#include <QFile>

std::optional<WhisperCppService> WhisperCppService::load(const QString &modelPath) {
    if (!QFile::exists(modelPath))
        return {};
    Context ctx(speechBridgeInitContext(QFile::encodeName(modelPath)), speechBridgeFree);
    if (!ctx) {
        logLine("❌ Whisper init failed");
        return {};
    }
    return WhisperCppService(std::move(ctx));
}

QString WhisperCppService::transcribe(std::span<const float> samples, std::stop_token stop) const {
    if (samples.size() < sampleRate)
        return {};
    QByteArray text(16'384 + samples.size() / 8, 0); // nobody speaks two thousand letters a second
    const int32_t error = speechBridgeTranscribe(
        ctx.get(), samples.data(), int32_t(samples.size()), text.data(), int32_t(text.size()),
        [](void *stop) { return static_cast<std::stop_token *>(stop)->stop_requested(); }, &stop);
    if (error && !stop.stop_requested())
        logLine("❌ Whisper failed: ", error);
    return error ? QString() : QString::fromUtf8(text.constData()).trimmed();
}
