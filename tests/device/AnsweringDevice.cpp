/*
 * Plays the device's side of the conversation. Each line from the program is stored in the
 * device's memory and then looked up in a table of reactions. The link goes from Apart through
 * Greeting to Linked; after that, ConnectedData decides whether the kept messages and pictures are
 * sent again. Pictures go one at a time: header, bytes when the program is ready, the next one
 * when it confirms. Answers that fall into a stream are held back and follow in order at its end.
 * Tests read and change the memory under the bus's mutex.
 */
#include "device/AnsweringDevice.h"

#include <QHash>
#include <QJsonDocument>

using namespace std::chrono_literals;
using SteadyClock = std::chrono::steady_clock;

namespace {

constexpr auto longestSilence = 10s; // after which the program is taken for gone

// Anything but a JSON object gives an empty object, by which lineReceived tells bare words such as
// HEARTBEAT_FROM_MAC from messages.
QJsonObject parse(const QByteArray &line) { return QJsonDocument::fromJson(line).object(); }

} // namespace

const QHash<QString, AnsweringDevice::Reaction> AnsweringDevice::reactions = {
    {"AOA_HANDSHAKE_FROM_MAC:Ready", &AnsweringDevice::introduceItself},
    {"HEARTBEAT_FROM_MAC", &AnsweringDevice::answerHeartbeat},
    {"ConnectedData", &AnsweringDevice::meetComputer},
    {"ImageFileData", &AnsweringDevice::acceptPicture},
    {"IMAGE_READY", &AnsweringDevice::sendPictureBytes},
    {"ImageReceivedData", &AnsweringDevice::finishPicture},
    {"DeviceResetData", &AnsweringDevice::reset},
    {"HostClosingData", &AnsweringDevice::part},
};

AnsweringDevice::AnsweringDevice(VirtualBus &bus, const QByteArray &id, const DeviceMemory &memory)
    : VirtualDevice(bus), id(id), kept(memory) {}

DeviceMemory AnsweringDevice::memory() const {
    const std::lock_guard lock(bus.mutex);
    return kept;
}

void AnsweringDevice::change(const QString &dataType, const std::function<void(QJsonObject &)> &edit) {
    const std::lock_guard lock(bus.mutex);
    for (QByteArray &line : kept.messages) {
        QJsonObject message = parse(line);
        if (message["dataType"] != dataType)
            continue;
        edit(message);
        line = QJsonDocument(message).toJson(QJsonDocument::Compact);
        // Until two more heartbeats have come, meetComputer does not count the device as in step,
        // so a program that reconnects sooner gets everything again, this change included.
        heartbeatsUntilHandled = 2;
        if (link == Linked)
            answer(line);
    }
}

void AnsweringDevice::erase(const QByteArray &newId) {
    const std::lock_guard lock(bus.mutex);
    kept = {};
    if (!newId.isEmpty())
        id = newId;
}

void AnsweringDevice::opened() {
    VirtualDevice::opened();
    part();
}

void AnsweringDevice::received(const QByteArray &bytes) {
    const auto now = SteadyClock::now();
    // Checked before lastHeard is renewed, or the silence would always be zero. Once the link is
    // apart, the line that has just come is met with a greeting. Silence during a stream does not
    // count.
    if (now - lastHeard >= longestSilence && !isStreaming() && !isInStream())
        part();
    lastHeard = now;
    // The copy lets onChange be called once for a run of bytes, and only if they changed the
    // memory.
    const DeviceMemory before = kept;
    VirtualDevice::received(bytes);
    if (kept != before)
        onChange(kept);
}

void AnsweringDevice::lineReceived(const QByteArray &line) {
    const QJsonObject message = parse(line);
    // Stored before the reaction runs, so that a reset also wipes whatever its own message left
    // behind.
    kept.store(message);
    const Reaction reaction = reactions.value(message.isEmpty() ? QString(line) : message["dataType"].toString());
    const bool isFarewell = reaction == &AnsweringDevice::reset || reaction == &AnsweringDevice::part;
    // While apart, a line gets the greeting in place of its reaction: even a heartbeat does. A
    // farewell must not, as it would open the link that it is meant to end.
    if (link == Apart && !isFarewell) {
        link = Greeting;
        answer("AOA_HANDSHAKE_FROM_ANDROID:Ready");
    } else if (reaction) {
        (this->*reaction)(message);
    }
}

void AnsweringDevice::introduceItself(const QJsonObject &) {
    link = Linked;
    answer({{"method", "update"}, {"dataType", "DeviceIdentity"}, {"deviceIdentity", QString(id)}});
}

void AnsweringDevice::answerHeartbeat(const QJsonObject &) {
    heartbeatsUntilHandled = std::max(0, heartbeatsUntilHandled - 1);
    if (link == Linked)
        answer("HEARTBEAT_FROM_ANDROID");
}

void AnsweringDevice::meetComputer(const QJsonObject &message) {
    const bool knowsDevice = message["connectedDetails"]["pcDetails"]["dataAvailable"].toBool();
    // A device that was changed a moment ago is out of step whatever the program says. Otherwise
    // it is enough that either side remembers the other.
    const bool isInStep = heartbeatsUntilHandled == 0 && (knowsDevice || kept.isInStep);
    if (kept.isEmpty() || isInStep)
        return reportData(!kept.isEmpty());
    // The report of false opens the sync. The messages follow, then the pictures, and beginPicture
    // closes it with a report of true once none is left.
    reportData(false);
    for (const QByteArray &line : kept.messages)
        answer(line);
    // A copy serves as the queue, so that finishPicture can remove from it without the device
    // forgetting its pictures.
    pictures = kept.pictures;
    beginPicture();
}

void AnsweringDevice::reportData(bool isInStep) {
    answer({{"method", "update"},
            {"dataType", "DeviceData"},
            {"dataAvailable", !kept.isEmpty()},
            {"dataSyncDone", isInStep},
            {"deviceDetails",
             QJsonObject{{"deviceId", QString(id)}, {"deviceName", "Velmora"}, {"appVersion", "1.0.0"}}}});
}

// The program may have begun a picture of its own meanwhile: then neither side can wait for the other's word.
void AnsweringDevice::acceptPicture(const QJsonObject &message) {
    sendPictureBytes(message);
    answer("IMAGE_READY");
}

void AnsweringDevice::pictureReceived(const QJsonObject &header, const QByteArray &bytes) {
    kept.store({header, bytes});
    // The name lies in a different part of the header for each kind of picture.
    const bool isIcon = header["imageType"] == "appIcon";
    answer({{"method", "update"},
            {"dataType", "ImageReceivedData"},
            {"imageReceivedData", QJsonObject{{"imageSyncDone", true},
                                              {"imageType", header["imageType"]},
                                              {"imageName", header[isIcon ? "appIcon" : "wallpaper"]["imageName"]}}}});
}

void AnsweringDevice::beginPicture() {
    if (pictures.isEmpty())
        return reportData(true);
    QJsonObject header = pictures.constFirst().header;
    // When this header passes through send(), the length becomes the number of bytes owed, so it
    // has to match the bytes that follow.
    header["imageLength"] = pictures.constFirst().bytes.size();
    answer({{"method", "create"}, {"dataType", "ImageFileData"}, {"imageFileData", header}});
}

void AnsweringDevice::sendPictureBytes(const QJsonObject &) {
    // Bytes are owed only between a header and its picture, so a repeated IMAGE_READY does not
    // send the picture twice.
    if (owed > 0 && !pictures.isEmpty())
        send(pictures.constFirst().bytes);
}

void AnsweringDevice::finishPicture(const QJsonObject &) {
    endStream(); // the program may have given it up
    if (pictures.isEmpty())
        return;
    pictures.removeFirst();
    beginPicture();
}

void AnsweringDevice::reset(const QJsonObject &) {
    kept = {};
    part();
}

// Forgets everything that belongs to the link, answers held back included, but not the memory,
// which outlasts a connection.
void AnsweringDevice::part(const QJsonObject &) {
    link = Apart;
    pictures.clear();
    owed = 0;
    isRecording = false;
    held.clear();
}

void AnsweringDevice::answer(const QJsonObject &message) {
    answer(QJsonDocument(message).toJson(QJsonDocument::Compact));
}

void AnsweringDevice::answer(const QByteArray &line) {
    if (isStreaming())
        held += line;
    else
        sendLine(line);
}

// Everything that is sent to the program passes here, also what a test sends by hand.
void AnsweringDevice::send(const QByteArray &run) {
    // change() already holds this mutex when its answers arrive here, so it must be one that the
    // same thread may lock again.
    const std::lock_guard lock(bus.mutex);
    VirtualDevice::send(run);
    const bool wasStreaming = isStreaming();
    if (owed > 0) {
        // Whatever is sent while bytes are owed counts as picture and is not parsed: of 5000 owed,
        // a run of 2000 leaves 3000.
        owed = std::max<qsizetype>(0, owed - run.size());
    } else {
        const QJsonObject message = parse(run);
        if (message["clientClosing"].toBool())
            part();
        owed = message["imageFileData"]["imageLength"].toInteger();
        // A mark that is absent gives -1. With neither in the run both are equal and the recording
        // stays as it was; with both, the later one decides.
        const qsizetype start = run.lastIndexOf(R"("isAudioData":true)");
        const qsizetype stop =
            std::max(run.lastIndexOf(R"("isAudioData":false)"), run.lastIndexOf(R"("AudioDataCancel")"));
        if (start != stop)
            isRecording = start > stop;
    }
    // Only the step out of a stream releases the held lines, not every run sent outside one.
    if (wasStreaming && !isStreaming())
        endStream();
}

void AnsweringDevice::endStream() {
    owed = 0;
    lastHeard = SteadyClock::now(); // the program could not speak meanwhile
    // The list is emptied before the loop, because a line sent here may begin a new stream, and
    // answer() then adds the rest to held again.
    for (const QByteArray &line : std::exchange(held, {}))
        answer(line);
}
