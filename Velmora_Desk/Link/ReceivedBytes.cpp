#include "Link/ReceivedBytes.h"

#include "Base/Log.h"

#include <algorithm>

namespace {

constexpr qsizetype longestMarker = 1024;

constexpr QByteArrayView plainLines[] = {"HEARTBEAT_FROM_ANDROID\n", "AOA_HANDSHAKE_FROM_ANDROID:Ready\n"};

// The length of the text with which the sound begins: a JSON object without its line feed, or one of the `plainLines`.
// 0 while the text's end has not arrived; none when the sound begins with no text.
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

// Whether the text is an ordinary message. One that begins a recording is not: during a recording it changes nothing.
bool isMessage(QByteArrayView text) {
    return text.contains(R"("dataType":")") && !text.contains(R"("dataType":"AudioDataModel")");
}

// Where the first whole text in the sound lies. Without one, `length` is 0, and `begin` is where a text may have begun
// whose end has not arrived, or the end of the sound.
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

// The bytes arrive in pieces of any size: the text that ends a recording may stick to the sound before it and to the
// lines behind it, or be cut in two. Other lines may come in the middle of the sound, or instead of it when that text
// was lost.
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
