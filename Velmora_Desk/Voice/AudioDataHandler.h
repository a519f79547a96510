#pragma once

#include "Base/SerialQueue.h"
#include "Hub/DataCentralManager.h"
#include "Link/AudioReceiver.h"
#include "State/AppConstants.h"
#include "Voice/Dictation.h"
#include "Voice/RecordedSound.h"
#include "Voice/SpeechModels.h"

// Voice typing. The person holds the device and talks: a preview of the words appears in the program in front while
// they speak, and gives way to the final text when they stop.
class AudioDataHandler : public AudioReceiver {
public:
    AudioDataHandler(DataCentralManager &hub, AppConstants &constants, Preferences &preferences, Clock &clock,
                     Keyboard &input, RunningApplications &running, TextFocus &textFocus, Clipboard &clipboard);
    ~AudioDataHandler() override;

    bool isReceivingAudio() const override { return isReceiving; }
    bool handleRawChunk(const QByteArray &bytes) override;
    QByteArray pendingStopJson() const override { return stopJson; }
    void stopAudio() override;
    // What has been typed of the preview is taken back. A final text that is on its way still comes.
    void cancelAudio() override;

    // As those of `Dictation`.
    Listeners &untyped() { return dictation.untyped; }
    QString lostText() const { return dictation.lostText(); }
    // Hear of it when nothing comes of a recording, as no speech model could be loaded.
    Listeners speechFailures;

    // On the main thread, when the program is about to end and can still press keys.
    void takeBackPreview() { dictation.end(); }

private:
    void handleAudioControl(const Message &message);
    void startAudio();
    void endReceiving();
    void appendPCM(const QByteArray &bytes);

    void transcribePartialWindow(std::span<const float> window, const Dictation::TalkPtr &talk);
    void runFinalTranscription(std::span<const float> samples, const Dictation::TalkPtr &talk);
    void sendAudioReceivedAck();

    DataCentralManager &hub;
    AppConstants &constants;
    Clock &clock;
    Dictation dictation;

    // The latest recording; on the link's receive queue only.
    bool isReceiving = false;
    bool audioStopRequested = false;
    QByteArray stopJson;
    std::shared_ptr<RecordedSound> sound = std::make_shared<RecordedSound>();
    Dictation::TalkPtr talk; // until it has ended

    std::stop_source ending;
    SpeechModels models; // on the speech queue only
    SerialQueue whisperQueue{"speech"};
    Timer lateAnswer; // on that queue
};
