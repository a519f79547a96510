#include "Voice/RecordedSound.h"

#include "Base/Log.h"

#include <QtEndian>

namespace {

constexpr size_t windowLength = 8 * sampleRate, windowStep = 6 * sampleRate, longestRecording = 3600 * sampleRate;

} // namespace

void RecordedSound::appendPCM(const QByteArray &bytes) {
    if (samples.size() == longestRecording)
        return;
    const QByteArray pcm = pendingOddByte + bytes;
    const size_t count = pcm.size() / 2;
    pendingOddByte = pcm.sliced(2 * count);

    const size_t begin = samples.size();
    samples.resize(std::min(begin + count, longestRecording));
    for (size_t index = begin; index < samples.size(); ++index)
        samples[index] = qFromLittleEndian<qint16>(pcm.constData() + 2 * (index - begin)) / 32767.0f;
    if (samples.size() == longestRecording)
        logLine("#####-----AudioDataHandler----⚠️ The recording has lasted an hour: the rest is left out");
}

std::optional<Samples> RecordedSound::takeWindow() {
    if (samples.size() < nextWindow + windowLength)
        return {};
    const auto begin = samples.cbegin() + std::exchange(nextWindow, nextWindow + windowStep);
    return Samples(begin, begin + windowLength);
}
