#include "Link/ReceivedBytes.h"

#include "Base/Log.h"

#include <algorithm>

namespace {

constexpr qsizetype longestMarker = 1024;

constexpr QByteArrayView plainLines[] = {"HEARTBEAT_FROM_ANDROID\n", "AOA_HANDSHAKE_FROM_ANDROID:Ready\n"};

// How long the text is that begins the sound, from "{" to its "}", or a line of few words: 0 while its end has not
// come, none when it is no text.
std::optional<qsizetype> textLength(QByteArrayView sound) {
    for (const QByteArrayView line : plainLines) {
        if (sound.startsWith(line))
            return line.size();
        if (line.startsWith(sound))
            return 0;
    }
    if (sound[0] != '{' || (sound.size() > 1 && sound[1] != '"'))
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

// Whether it is what any line of the device's holds. Where a recording begins anew, its sound just goes on.
bool isMessage(QByteArrayView text) {
    return text.contains(R"("dataType":")") && !text.contains(R"("dataType":"AudioDataModel")");
}

// The first text in the sound: the one that ends the recording, or a line with its end. Without one, `begin` is where
// the sound ends that can't belong to it.
struct Text {
    qsizetype begin;
    qsizetype length = 0;
};

Text findText(QByteArrayView sound) {
    Text unfinished{sound.size()};
    for (qsizetype begin = 0; begin < sound.size(); ++begin) {
        const QByteArrayView rest = sound.sliced(begin);
        const qsizetype length = textLength(rest).value_or(-1);
        if (length > 0 && (rest[length - 1] == '\n' || endsRecording(rest.first(length))))
            return {begin, length};
        const bool isLine = length > 0 && isMessage(rest.first(length));
        if (isLine && rest.sliced(length).startsWith('\n'))
            return {begin, length + 1};
        if (length == 0 || (isLine && length == rest.size()))
            unfinished.begin = std::min(unfinished.begin, begin);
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
    isImageKept = isKept;
    goesOn = true;
}

bool ReceivedBytes::takeImage() {
    const qsizetype size = std::min<qint64>(dataBuffer.size(), missingImageBytes);
    if (isImageKept)
        image += dataBuffer.first(size);
    dataBuffer.remove(0, size);
    missingImageBytes -= size;
    goesOn = true;
    if (missingImageBytes == 0)
        handleImage(std::exchange(image, {}));
    return true;
}

// A read joins the text that ends a recording with the sound before it and the lines behind it, or cuts it in two.
// Other lines may come between the sound, or in its place when that text was lost.
bool ReceivedBytes::takeAudio() {
    const auto [begin, length] = findText(dataBuffer);
    if (begin > 0) {
        audio.handleRawChunk(dataBuffer.first(begin));
        goesOn = true;
    }
    const QByteArray text = dataBuffer.sliced(begin, length);
    dataBuffer.remove(0, begin + length);
    if (text.isEmpty())
        return false;
    if (text.endsWith('\n')) {
        handleLine(text.chopped(1));
        return true;
    }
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
    goesOn = goesOn || audioMode;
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
