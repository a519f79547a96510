/*
 * Sends files one after another; the front of `streams` is the one under way and stays there until
 * `end` or `abandonAll` reports on it. `begin` reads the file and sends its header, after which an
 * image normally waits for `imageReady`, sends its bytes and waits for `imageReceived`, whereas an
 * APK goes straight through to its closing line. `step` tells which answer is awaited, so that one
 * at the wrong time changes nothing.
 */
#include "Link/StreamSender.h"

#include "Base/Log.h"

#include <QFile>

namespace {

constexpr auto name = "#####-----UsbConnectionManager----";

} // namespace

void StreamSender::sendImageFile(const ImageFileData &header, const QString &path, Done done) {
    const auto read = [header, path]() -> std::optional<Content> {
        QFile file(path);
        // The header promises `imageLength` bytes, so a file of another size is not sent. The size
        // is checked again after reading because the file may have changed meanwhile.
        if (file.open(QFile::ReadOnly) && file.size() == header.imageLength)
            if (const QByteArray bytes = file.readAll(); bytes.size() == header.imageLength)
                return Content{toLine(ImageFileModel{"create", "ImageFileData", header}), bytes};
        logLine(name, "❌ Image file load failed or size mismatch");
        return std::nullopt;
    };
    add({read, header, std::move(done)});
}

void StreamSender::sendApk(const QString &path, const QString &currentVersion,
                           const std::optional<QString> &latestUpdateDate, Done done) {
    const auto read = [=]() -> std::optional<Content> {
        QFile file(path);
        const QByteArray bytes = file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
        // Covers a failed open and a failed read alike; `readAll` itself returns bytes either way.
        if (file.error() != QFile::NoError) {
            logLine(name, "❌ APK send failed: ", file.errorString());
            return std::nullopt;
        }
        return Content{toLine(ApkFileModel{"create", "ApkFileData", {bytes.size(), currentVersion, latestUpdateDate}}),
                       bytes};
    };
    add({read, std::nullopt, std::move(done)});
}

void StreamSender::add(Stream stream) {
    streams.push_back(std::move(stream));
    if (streams.size() == 1)
        begin();
}

void StreamSender::begin() {
    const auto content = streams.front().read();
    if (!content)
        return end(false);
    bytes = content->bytes;
    step = Step::Writing;
    writer.beginStream(content->header, [this] {
        logLine(name, "📤 Sent the header of a file of ", bytes.size(), " bytes");
        if (streams.front().image && !isHurried)
            await(Step::AwaitingReady, 8s, "❌ [TX] No IMAGE_READY — aborting image send");
        else
            writeBytes();
    });
}

void StreamSender::writeBytes() {
    step = Step::Writing;
    writer.writeStream(std::exchange(bytes, {}), [this] {
        logLine(name, "📤 Sent the file");
        if (streams.front().image) {
            await(Step::AwaitingAnswer, 15s, "❌ [TX] No answer to the image");
            // Lets waiting lines leave while the device's answer is still to come.
            writer.endStream();
        } else
            writer.writeStream("{\"method\":\"update\",\"dataType\":\"ApkSentData\"}\n", [this] {
                logLine(name, "📤 Sent ApkSentData");
                end(true);
            });
    });
}

void StreamSender::await(Step next, Clock::Duration patience, const char *complaint) {
    step = next;
    timeout = clock.after(patience, queue, [this, complaint] {
        logLine(name, complaint);
        end(false);
    });
}

void StreamSender::imageReady() {
    if (step != Step::AwaitingReady)
        return;
    timeout.cancel();
    writeBytes();
}

void StreamSender::imageReceived(const ImageReceivedData &answer) {
    if (step != Step::AwaitingAnswer)
        return;
    const ImageFileData &image = *streams.front().image;
    if (answer.imageName == storedImageName(image) || answer.imageType == image.imageType)
        end(answer.imageSyncDone);
}

void StreamSender::end(bool success) {
    timeout.cancel();
    // `Writing` also stands for idle, so that a late answer can't reach for the front of an empty
    // list.
    step = Step::Writing;
    const Done done = std::move(streams.front().done);
    streams.pop_front();
    done(success);
    // Once hurried, files still waiting stay in the list until `abandonAll` reports them as
    // failed.
    if (!streams.empty() && !isHurried)
        begin();
    writer.endStream();
}

void StreamSender::hurry() {
    isHurried = true;
    // An image that waits for IMAGE_READY goes out without it. If its header has yet to leave,
    // this does nothing, and the bytes follow the header at once.
    imageReady();
}

void StreamSender::abandonAll() {
    timeout.cancel();
    step = Step::Writing;
    isHurried = false;
    bytes.clear();
    // Has to come before the callbacks: one that adds a file begins it at once, and its header
    // would be dropped here.
    writer.abandonStream();
    for (const Stream &stream : std::exchange(streams, {}))
        stream.done(false);
}
