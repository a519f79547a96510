#include "Link/ReceivedBytes.h"

#include "Base/Log.h"

#include <algorithm>

namespace {

constexpr qsizetype longestMarker = 1024;

// How long the text is that begins the sound, from "{" to its "}": 0 while its end has not come, none when it is no
// text.
std::optional<qsizetype> textLength(QByteArrayView sound) {
    if (sound.size() > 1 && sound[1] != '"')
        return std::nullopt;
    int depth = 0;
    for (qsizetype index = 0; index < std::min(sound.size(), longestMarker); ++index) {
        const uchar byte = uchar(sound[index]);
        if (byte < 0x20 || byte == 0x7F)
            return std::nullopt;
        depth += (byte == '{') - (byte == '}');
        if (depth == 0)
            return index + 1;
    }
    return sound.size() < longestMarker ? std::optional(qsizetype(0)) : std::nullopt;
}

bool endsRecording(QByteArrayView text) {
    return text.contains(R"("dataType":"AudioDataCancel")") ||
           (text.contains(R"("dataType":"AudioDataModel")") && text.contains(R"("isAudioData":false)"));
}

// The text in the sound that ends the recording. Without one, `begin` is where the sound ends that can't belong to it.
struct Marker {
    qsizetype begin;
    qsizetype length = 0;
};

Marker findMarker(QByteArrayView sound) {
    Marker unfinished{sound.size()};
    for (qsizetype begin = sound.indexOf('{'); begin >= 0; begin = sound.indexOf('{', begin + 1)) {
        const auto length = textLength(sound.sliced(begin));
        if (length == 0)
            unfinished.begin = std::min(unfinished.begin, begin);
        else if (length && endsRecording(sound.sliced(begin, *length)))
            return {begin, *length};
    }
    return unfinished;
}

} // namespace

ReceivedBytes::ReceivedBytes(AudioReceiver &audio, Handler handleLine, Handler handleImage)
    : audio(audio), handleLine(std::move(handleLine)), handleImage(std::move(handleImage)) {}

void ReceivedBytes::processReceivedBytes(const QByteArray &bytes) {
    dataBuffer += bytes;
    while (!dataBuffer.isEmpty() && (isReceivingImage() ? takeImage() : audioMode ? takeAudio() : takeLine())) {
    }
}

void ReceivedBytes::expectImage(qint64 length, bool isKept) {
    missingImageBytes = length;
    isImageKept = isKept && length <= largestImage;
}

bool ReceivedBytes::takeImage() {
    const qsizetype size = std::min<qint64>(dataBuffer.size(), missingImageBytes);
    if (isImageKept)
        image += dataBuffer.first(size);
    dataBuffer.remove(0, size);
    missingImageBytes -= size;
    if (missingImageBytes == 0)
        handleImage(std::exchange(image, {}));
    return true;
}

// A read joins the text that ends a recording with the sound before it and the lines behind it, or cuts it in two.
bool ReceivedBytes::takeAudio() {
    const Marker marker = findMarker(dataBuffer);
    if (marker.begin > 0)
        audio.handleRawChunk(dataBuffer.first(marker.begin));
    const QByteArray text = dataBuffer.sliced(marker.begin, marker.length);
    dataBuffer.remove(0, marker.begin + marker.length);
    if (text.isEmpty())
        return false;
    audioMode = !audio.handleRawChunk(text);
    if (const QByteArray stop = audio.pendingStopJson(); !audioMode && !stop.isEmpty())
        handleLine(stop);
    return true;
}

bool ReceivedBytes::takeLine() {
    const qsizetype end = dataBuffer.indexOf('\n', searched);
    if (end < 0) {
        searched = dataBuffer.size();
        if (searched > longestLine || isSkipping) {
            isSkipping = true;
            dataBuffer.clear();
            searched = 0;
        }
        return false;
    }
    QByteArray line = dataBuffer.first(end);
    dataBuffer.remove(0, end + 1);
    searched = 0;
    if (line.endsWith('\r'))
        line.chop(1);
    if (std::exchange(isSkipping, false) || line.isEmpty() || !line.isValidUtf8())
        return true;
    handleLine(line);
    audioMode = audio.isReceivingAudio();
    return true;
}

void ReceivedBytes::resetRxState() {
    dataBuffer.clear();
    image.clear();
    searched = missingImageBytes = 0;
    isSkipping = audioMode = false;
    audio.cancelAudio();
    logLine("#####-----UsbConnectionManager----🔄 [RX STATE] Reset — ready for next transfer");
}
