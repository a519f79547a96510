/*
 * A test double for the audio receiver: it gathers raw chunks in sound until one carries the stop
 * message, which it keeps apart in stop and which closes the recording.
 */
#pragma once

#include "Link/AudioReceiver.h"

#include <atomic>

// Takes recordings as voice typing does, and keeps them.
class RecordedAudio : public AudioReceiver {
public:
    bool isReceivingAudio() const override { return isOpen; }

    bool handleRawChunk(const QByteArray &bytes) override {
        const bool isStop = bytes.startsWith('{') && bytes.contains("AudioDataModel");
        if (isStop)
            stop = bytes;
        else
            sound += bytes;
        // Any chunk but the stop message opens the recording, even after stopAudio().
        isOpen = !isStop;
        return isStop;
    }

    QByteArray pendingStopJson() const override { return stop; }

    void stopAudio() override {
        isOpen = false;
        ++stopped;
    }

    void cancelAudio() override {
        isOpen = false;
        stop.clear();
        ++cancelled;
    }

    std::atomic<bool> isOpen = false;
    QByteArray sound, stop;
    std::atomic<int> stopped = 0, cancelled = 0;
};
