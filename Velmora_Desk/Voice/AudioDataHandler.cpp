#include "Voice/AudioDataHandler.h"

#include "Base/Log.h"
#include "Voice/Transcript.h"

using namespace Qt::StringLiterals;

namespace {

constexpr auto name = "#####-----AudioDataHandler----";

// So long may the program in front keep the device waiting for the next key of a text.
constexpr auto longestHold = 3s;

struct AudioReceived {
    qint64 userId = 0;
    bool isAudioData = false;
    bool isAudioReceived = true;
    RECORD(AudioReceived, userId, isAudioData, isAudioReceived)
};

struct AudioReceivedModel {
    QString method;
    QString dataType;
    AudioReceived audioDataModel;
    RECORD(AudioReceivedModel, method, dataType, audioDataModel)
};

} // namespace

AudioDataHandler::AudioDataHandler(DataCentralManager &hub, AppConstants &constants, Preferences &preferences,
                                   Clock &clock, Keyboard &input, const IdleTime &idleTime,
                                   RunningApplications &running, TextFocus &textFocus, Clipboard &clipboard)
    : hub(hub), constants(constants), clock(clock), dictation{clock, input, idleTime, running, textFocus, clipboard},
      models(preferences, ending.get_token()) {
    hub.on("AudioDataModel", [this](const Message &message) { handleAudioControl(message); });
}

AudioDataHandler::~AudioDataHandler() {
    ending.request_stop();
    whisperQueue.dropPending();
    whisperQueue.end();
}

void AudioDataHandler::handleAudioControl(const Message &message) {
    const QJsonValue control = message.json["audioDataModel"_L1];
    if (!control.isObject())
        return logLine(name, "⚠️ Could not parse AudioDataModel JSON");
    if (control["isAudioData"_L1].toBool())
        startAudio();
    else if (!audioStopRequested)
        stopAudio();
}

void AudioDataHandler::startAudio() {
    if (isReceiving)
        cancelAudio();
    isReceiving = true;
    hub.beginRecording();
    audioStopRequested = false;
    stopJson.clear();
    writer = std::make_shared<DictationWriter>(dictation);
    writer->begin();
    whisperQueue.post([this] { models.loadModels(); }); // behind what is left of the recording before
    logLine(name, "🎙️ Audio STARTED");
}

bool AudioDataHandler::handleRawChunk(const QByteArray &bytes) {
    const bool isText = bytes.startsWith('{') && bytes.isValidUtf8();
    if (isText && bytes.contains(R"("dataType":"AudioDataModel")") && bytes.contains(R"("isAudioData":false)")) {
        logLine(name, "🛑 STOP marker found in raw stream");
        stopJson = bytes;
        stopAudio();
        return true;
    }
    if (isText && bytes.contains(R"("dataType":"AudioDataCancel")")) {
        logLine(name, "🛑 CANCEL marker found in raw stream");
        cancelAudio();
        return true;
    }
    if (!audioStopRequested)
        appendPCM(bytes);
    return false;
}

void AudioDataHandler::appendPCM(const QByteArray &bytes) {
    sound->appendPCM(bytes);
    while (const auto window = sound->takeWindow())
        whisperQueue.post(
            [this, sound = sound, window, writer = writer] { transcribePartialWindow(*window, *writer); });
}

void AudioDataHandler::stopAudio() {
    endReceiving();
    writer->endTalk();
    logLine(name, "🛑 Recording stopped, running final transcription over ", sound->samples.size(), " samples");
    whisperQueue.post([this, sound = std::exchange(sound, std::make_shared<RecordedSound>()), writer = writer] {
        runFinalTranscription(sound->samples, *writer);
    });
}

void AudioDataHandler::cancelAudio() {
    endReceiving();
    stopJson.clear();
    sound = std::make_shared<RecordedSound>();
    writer->cancelPreview();
}

void AudioDataHandler::endReceiving() {
    audioStopRequested = true;
    if (std::exchange(isReceiving, false))
        hub.endRecording();
}

void AudioDataHandler::transcribePartialWindow(std::span<const float> window, DictationWriter &writer) {
    if (writer.isPreviewWanted() && models.whisperPartial)
        writer.typePreviewText(models.whisperPartial->transcribe(window, ending.get_token()));
}

void AudioDataHandler::runFinalTranscription(std::span<const float> samples, DictationWriter &writer) {
    if (!models.whisperFinal)
        speechFailures.notify();
    const QString text = models.whisperFinal ? models.whisperFinal->transcribe(samples, ending.get_token()) : QString();
    const QString cleaned = cleanTranscript(text);
    const auto isAnswered = std::make_shared<std::atomic<bool>>();
    const auto answer = [this, isAnswered, length = cleaned.size()] {
        if (isAnswered->exchange(true))
            return;
        if (length > 0)
            logLine(name, "🟢 Final transcription: ", length, " characters");
        else
            logLine(name, "⚠️ Final transcription empty");
        sendAudioReceivedAck();
    };
    writer.deliverFinalText(cleaned, answer);
    answerIfStuck(answer);
}

// A program that hangs gets the text when it goes on: the device doesn't wait for that.
void AudioDataHandler::answerIfStuck(const Queue::Job &answer) {
    lateAnswer = clock.after(longestHold, whisperQueue, [=, this] {
        if (dictation.hasWrittenWithin(longestHold))
            answerIfStuck(answer);
        else
            answer();
    });
}

void AudioDataHandler::sendAudioReceivedAck() {
    if (const auto userId = constants.currentUserId())
        hub.send(AudioReceivedModel{"fileUpload", "AudioDataModel", {.userId = *userId}});
}
