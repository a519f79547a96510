/*
 * Cuts incoming bytes into lines, pictures and sound through `ReceivedBytes`, whose callbacks run
 * while `receive` is still at work, so that a line can change what the bytes behind it mean. Lines
 * are sorted in `handleLine`, and a picture goes from its header in `beginImage` to the answer in
 * `endImage`. After the whole run, `receive` renews or cancels `patience` by what is still
 * unfinished; when a timer runs out, `giveUpTransfer` closes the transfer.
 */
#include "Link/LinkReader.h"

#include "Base/Log.h"

namespace {

constexpr auto name = "#####-----UsbConnectionManager----";
constexpr auto longestImagePause = 15s, longestAudioPause = 10s;
// When a line has come during a recording, the recording ends unless more sound follows within this time.
constexpr auto longestDoubt = 1s;
constexpr auto longestImage = 1min;

struct DeviceIdentityModel {
    QString dataType;
    QString deviceIdentity;
    RECORD(DeviceIdentityModel, dataType, deviceIdentity)
};

struct ClientClosingModel {
    QString dataType;
    bool clientClosing = false;
    RECORD(ClientClosingModel, dataType, clientClosing)
};

// The record in the line. Reading it as JSON is left out for lines that can't hold it: pointer lines come by the
// hundred.
template <RecordType T>
std::optional<T> recordIn(const QByteArray &line, std::string_view word) {
    // The word may also stand in some other text, so callers that search for a `dataType` compare
    // the field afterwards.
    return std::string_view(line).find(word) != std::string_view::npos ? fromLine<T>(line) : std::nullopt;
}

} // namespace

LinkReader::LinkReader(Clock &clock, Queue &queue, AudioReceiver &audio, Events &events)
    : clock(clock), queue(queue), audio(audio), events(events),
      received(
          audio, [this](const QByteArray &line) { handleLine(line); },
          [this](const QByteArray &bytes) { endImage(bytes); }) {}

void LinkReader::receive(const QByteArray &bytes) {
    received.processReceivedBytes(bytes);
    inTransfer = received.isReceivingImage() || received.isReceivingAudio();
    const bool goesOn = received.hasGoneOn();
    if (!inTransfer)
        patience.cancel();
    else if (goesOn)
        patience = clock.after(received.isReceivingImage() ? longestImagePause : longestAudioPause, queue,
                               [this] { giveUpTransfer(); });
    isInDoubt = isInDoubt && !goesOn;
}

void LinkReader::reset() {
    received.resetRxState();
    patience.cancel();
    imageLimit.cancel();
    inTransfer = false;
    isFirstLine = true;
}

void LinkReader::giveUpTransfer() {
    logLine(name, "❌ [RX] No more has come of a picture or a recording: it ends here");
    if (received.isReceivingImage())
        endImage({});
    // `resetRxState` cancels the recording, so it must be stopped first for what was said to
    // count.
    if (received.isReceivingAudio())
        audio.stopAudio();
    received.resetRxState();
    patience.cancel();
    inTransfer = false;
}

void LinkReader::handleLine(const QByteArray &line) {
    const bool startsHandshake = line == "AOA_HANDSHAKE_FROM_ANDROID:Ready";
    const auto identity = recordIn<DeviceIdentityModel>(line, "DeviceIdentity");
    const bool isIdentity = identity && identity->dataType == "DeviceIdentity";
    // Comes before heartbeats are dropped, so a heartbeat can be the first line too, though it is
    // no greeting.
    if (std::exchange(isFirstLine, false))
        events.firstLineReceived(startsHandshake || isIdentity);

    if (line == "HEARTBEAT_FROM_ANDROID")
        return;
    // Heartbeats have returned above and so raise no doubt. Only the first other line starts the
    // second; later ones can't put the end off.
    if (received.isReceivingAudio() && !std::exchange(isInDoubt, true))
        patience = clock.after(longestDoubt, queue, [this] { giveUpTransfer(); });
    if (startsHandshake)
        return events.handshakeStarted(line);
    if (line == "IMAGE_READY")
        return events.imageReady();
    if (isIdentity)
        return events.identityReceived(identity->deviceIdentity);
    if (const auto closing = recordIn<ClientClosingModel>(line, "ClientClosingData");
        closing && closing->dataType == "ClientClosingData" && closing->clientClosing)
        return events.deviceClosing();
    if (const auto header = recordIn<ImageFileModel>(line, "imageFileData"))
        return beginImage(header->imageFileData);
    if (const auto answer = recordIn<ImageReceivedModel>(line, "imageReceivedData"))
        return events.imageAnswered(answer->imageReceivedData);
    events.lineReceived(line);
}

void LinkReader::beginImage(const ImageFileData &header) {
    if (header.imageLength < 1)
        return;
    // Kept before the size is checked, because `endImage` takes the name and type for its refusal
    // from here.
    image = header;
    if (header.imageLength > ReceivedBytes::largestImage)
        return endImage({});
    inTransfer = true;
    // Not renewed as bytes arrive: a picture that trickles in with pauses under 15 seconds still
    // ends after a minute.
    imageLimit = clock.after(longestImage, queue, [this] { giveUpTransfer(); });
    // A picture without a stored name is announced all the same, as its bytes must be counted off
    // to find the next line. `endImage` then gets none of them and answers that nothing was
    // stored.
    received.expectImage(header.imageLength, storedImageName(header).has_value());
    events.reply("IMAGE_READY");
}

// Without bytes, the picture was not to be kept or has not come whole.
void LinkReader::endImage(const QByteArray &bytes) {
    imageLimit.cancel();
    const QString fileName =
        storedImageName(image).value_or(wallpaperFileName(image.userId, image.wallpaper.imageName));
    const bool stored = !bytes.isEmpty() && events.storeImage(image, bytes, fileName);
    events.reply(toLine(ImageReceivedModel{"update", "ImageReceivedData", {stored, image.imageType, fileName}}));
}
