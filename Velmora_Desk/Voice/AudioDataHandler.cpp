/*
 * Turns the sound that the device sends into typed text. Control messages from the hub start and
 * stop a recording, and markers among the raw bytes can stop or cancel it. The sound gathers on
 * the link's receive queue, from where windows of it go to the speech queue for a preview. At the
 * end the whole recording follows behind them for the final text, and the device then gets its
 * answer.
 */
#include "Voice/AudioDataHandler.h"

#include "Base/Log.h"
#include "Voice/Transcript.h"

using namespace Qt::StringLiterals;

namespace {

constexpr auto name = "#####-----AudioDataHandler----";

// So long may the program in front, or who is writing there, keep the device waiting.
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
                                   Clock &clock, Keyboard &input, RunningApplications &running, TextFocus &textFocus,
                                   Clipboard &clipboard)
    : hub(hub), constants(constants), clock(clock), dictation(clock, input, running, textFocus, clipboard),
      models(preferences, ending.get_token()) {
    hub.on("AudioDataModel", [this](const Message &message) { handleAudioControl(message); });
}

// The stop request comes first, as a transcription may be running with its token while the queue
// is ended.
AudioDataHandler::~AudioDataHandler() {
    ending.request_stop();
    whisperQueue.dropPending();
    whisperQueue.end();
}

void AudioDataHandler::handleAudioControl(const Message &message) {
    const QJsonValue control = message.json["audioDataModel"_L1];
    if (!control.isObject())
        return logLine(name, "⚠️ Could not parse AudioDataModel JSON");
    // A missing or non-boolean value reads as false, so it counts as a stop. Another stop after
    // the first does nothing until a new start.
    if (control["isAudioData"_L1].toBool())
        startAudio();
    else if (!audioStopRequested)
        stopAudio();
}

void AudioDataHandler::startAudio() {
    // This sets `audioStopRequested`, so the flag is cleared only afterwards; otherwise the chunks
    // of the new recording would be dropped.
    if (isReceiving)
        cancelAudio();
    isReceiving = true;
    hub.beginRecording();
    audioStopRequested = false;
    stopJson.clear();
    talk = dictation.beginTalk();
    whisperQueue.post([this] { models.loadModels(); }); // behind what is left of the recording before
    logLine(name, "🎙️ Audio STARTED");
}

bool AudioDataHandler::handleRawChunk(const QByteArray &bytes) {
    // Sound may happen to begin with the byte of a brace, so a marker must also be valid UTF-8 and
    // contain the exact fields.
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
    if (talk)
        dictation.follow(*talk);
    sound->appendPCM(bytes);
    // One chunk can complete several windows. Each job holds the recording, which `stopAudio` or
    // `cancelAudio` may replace before the job runs.
    while (const auto window = sound->takeWindow())
        whisperQueue.post([this, sound = sound, window, talk = talk] { transcribePartialWindow(*window, talk); });
}

void AudioDataHandler::stopAudio() {
    endReceiving();
    if (!talk) // the device may have begun before this program
        talk = dictation.beginTalk();
    dictation.endTalk(*talk);
    logLine(name, "🛑 Recording stopped, running final transcription over ", sound->samples.size(), " samples");
    // The job takes over sound and talk, and the members are fresh for the next recording: a later
    // cancel can't reach this text.
    whisperQueue.post([this, sound = std::exchange(sound, std::make_shared<RecordedSound>()),
                       talk = std::exchange(talk, nullptr)] { runFinalTranscription(sound->samples, talk); });
}

void AudioDataHandler::cancelAudio() {
    endReceiving();
    stopJson.clear();
    sound = std::make_shared<RecordedSound>();
    if (talk)
        dictation.cancel(std::exchange(talk, nullptr));
}

void AudioDataHandler::endReceiving() {
    audioStopRequested = true;
    // Only the first call after a start gets here, which keeps `beginRecording` and `endRecording`
    // paired.
    if (std::exchange(isReceiving, false))
        hub.endRecording();
}

void AudioDataHandler::transcribePartialWindow(std::span<const float> window, const Dictation::TalkPtr &talk) {
    // The transcription is handed over as a function, so none is made once the talk wants no
    // preview.
    if (models.whisperPartial)
        dictation.preview(talk, [&] { return models.whisperPartial->transcribe(window, ending.get_token()); });
}

void AudioDataHandler::runFinalTranscription(std::span<const float> samples, const Dictation::TalkPtr &talk) {
    // Without a model the empty text still goes on to `write`, which takes the preview back and
    // has the device answered.
    if (!models.whisperFinal && !samples.empty())
        speechFailures.notify();
    const QString text = models.whisperFinal ? models.whisperFinal->transcribe(samples, ending.get_token()) : QString();
    const QString cleaned = cleanTranscript(text);
    // Both the dictation and the timer call `answer`, on different threads, and the first one
    // wins. If the keys take five seconds, the timer answers after three and the later call
    // returns at once.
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
    dictation.write(talk, cleaned, answer);
    lateAnswer = clock.after(longestHold, whisperQueue, answer);
}

void AudioDataHandler::sendAudioReceivedAck() {
    if (const auto userId = constants.currentUserId())
        hub.send(AudioReceivedModel{"fileUpload", "AudioDataModel", {.userId = *userId}});
}
