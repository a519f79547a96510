#include "Voice/RecordedSound.h"

#include "Base/Log.h"
#include "Voice/WhisperCppService.h"

#include <QtEndian>

namespace {

constexpr size_t second = WhisperCppService::sampleRate;
constexpr size_t windowLength = 8 * second, windowStep = 6 * second, longestRecording = 3600 * second;

} // namespace

void RecordedSound::appendPCM(const QByteArray &bytes) {
    if (samples.size() == longestRecording)
        return;
    const QByteArray pcm = pendingOddByte + bytes;
    const size_t count = pcm.size() / 2;
    pendingOddByte = pcm.sliced(2 * count);

    samples.reserve(longestRecording); // so that the samples never move; only what is filled takes memory
    const size_t begin = samples.size();
    samples.resize(std::min(begin + count, longestRecording));
    for (size_t index = begin; index < samples.size(); ++index)
        samples[index] = qFromLittleEndian<qint16>(pcm.constData() + 2 * (index - begin)) / 32767.0f;
    if (samples.size() == longestRecording)
        logLine("#####-----AudioDataHandler----⚠️ The recording has lasted an hour: the rest is left out");
}

std::optional<std::span<const float>> RecordedSound::takeWindow() {
    if (samples.size() < nextWindow + windowLength)
        return {};
    return std::span(samples).subspan(std::exchange(nextWindow, nextWindow + windowStep), windowLength);
}
