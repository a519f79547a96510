#pragma once

#include <QByteArray>

// Who takes the sound that the device records: voice typing. The link calls it on its receive queue.
class AudioReceiver {
public:
    virtual ~AudioReceiver() = default;

    // Whether a recording is open: from then on, all that comes is sound.
    virtual bool isReceivingAudio() const = 0;

    // A run of sound, or by itself the text that ends the recording; true when that has ended it.
    virtual bool handleRawChunk(const QByteArray &bytes) = 0;

    // The text that has ended the last recording, if it is still to be handled as a line.
    virtual QByteArray pendingStopJson() const = 0;

    // The recording has ended, though the device has not said so: what was said counts.
    virtual void stopAudio() = 0;

    // The recording breaks off. Also called when there is none.
    virtual void cancelAudio() = 0;
};
