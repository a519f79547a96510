#pragma once

#include "Link/AudioReceiver.h"

#include <functional>
#include <utility>

// Cuts what the device sends into lines, pictures and sound, wherever the runs of bytes begin and end. Called on the
// link's receive queue; it knows neither threads nor time.
class ReceivedBytes {
public:
    using Handler = std::function<void(const QByteArray &)>;

    static constexpr qsizetype longestLine = 8 << 20;
    static constexpr qint64 largestImage = 64 << 20;

    // `handleLine` gets each line without its end, `handleImage` the bytes of each picture that `expectImage`
    // announced.
    ReceivedBytes(AudioReceiver &audio, Handler handleLine, Handler handleImage);

    void processReceivedBytes(const QByteArray &bytes);

    // The next `length` bytes are a picture, at most the largest. It is left out when it is not to be kept:
    // `handleImage` then gets nothing.
    void expectImage(qint64 length, bool isKept);

    bool isReceivingImage() const { return missingImageBytes > 0; }
    bool isReceivingAudio() const { return audioMode; }
    // Whether more of a picture or of sound has come since the last call, or one has begun.
    bool hasGoneOn() { return std::exchange(goesOn, false); }

    // Forgets what is unfinished; what comes next is a line.
    void resetRxState();

private:
    bool takeImage();
    bool takeAudio();
    bool takeLine();

    AudioReceiver &audio;
    const Handler handleLine, handleImage;

    QByteArray dataBuffer;
    qsizetype searched = 0;  // so many of its bytes hold no line end
    bool isSkipping = false; // the rest of a line that is too long
    bool audioMode = false;
    bool goesOn = false;
    qint64 missingImageBytes = 0;
    bool isImageKept = false;
    QByteArray image;
};
