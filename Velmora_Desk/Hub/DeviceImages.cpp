/*
 * Keeps pictures in the image folder and sends them to the device. What is still to be sent is
 * recorded on the disk alone: a note beside the picture holds its header and goes when the device
 * has stored the picture. `sendDue` is the one way out; it sends a temporary copy while the hub
 * holds other messages. Results reach the caller through `finish`, on the main queue.
 */
#include "Hub/DeviceImages.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Platform/Files/ImageFolder.h"
#include "Platform/Files/Places.h"

#include <QDir>
#include <QTemporaryFile>

namespace {

constexpr auto name = "#####-----DataCentralManager----";

// A picture that is due has its header lying beside it, under its own name with this end.
constexpr QLatin1StringView due(".due");

QString pathOf(const QString &fileName) { return Places::imageFolder() + u'/' + fileName; }

// What the link reads from, since the picture may be replaced or deleted while it does. Goes with its last owner.
std::shared_ptr<QTemporaryFile> temporaryCopy(const QByteArray &png) {
    auto file = std::make_shared<QTemporaryFile>(QDir::temp().filePath("picture_XXXXXX.png"));
    // Without the flush, part of the picture might still be in the buffer when the link opens the
    // file by its name.
    if (!png.isEmpty() && file->open() && file->write(png) == png.size() && file->flush())
        return file;
    logLine(name, "❌ Temp file error: ", file->errorString());
    return nullptr;
}

} // namespace

void DeviceImages::keepAndSend(const ImageFileData &header, const QByteArray &png, const Done &done) {
    const QString fileName = storedImageName(header).value_or(QString());
    // The note comes first: if the program ended between the two, a new picture without a note
    // would never be sent, while `sendDue` clears away a note without a picture.
    if (!png.isEmpty() && saveImageToSoftwareFolder(toLine(header), fileName + due) &&
        saveImageToSoftwareFolder(png, fileName))
        return sendDue(fileName, done);
    if (!QFile::exists(pathOf(fileName))) // the old picture may be due itself
        QFile::remove(pathOf(fileName + due));
    finish(done, Result::NotKept);
}

void DeviceImages::clear(bool keepsDue) {
    QDir folder(Places::imageFolder());
    // A picture and its note stay only as a pair; either of them alone goes, even with `keepsDue`.
    for (const QString &file : folder.entryList(QDir::Files | QDir::Hidden))
        if (const QString picture = file.endsWith(due) ? file.chopped(due.size()) : file;
            !keepsDue || !folder.exists(picture) || !folder.exists(picture + due))
            folder.remove(file);
}

void DeviceImages::makeAllDue() {
    for (const QFileInfo &file : QDir(Places::imageFolder()).entryInfoList(QDir::Files)) {
        // The part before the first hyphen is the user's id: 12 in "12-a.png". A note that is
        // already there stays as it is.
        const QString name = file.fileName();
        const auto header = imageHeader(name.section(u'-', 0, 0).toLongLong(), name, file.size());
        if (header && !QFile::exists(pathOf(name + due)))
            saveImageToSoftwareFolder(toLine(*header), name + due);
    }
}

void DeviceImages::deleteThoseOf(qint64 userId) {
    QDir folder(Places::imageFolder());
    const QString id = QString::number(userId);
    // The separator keeps user 1 from taking the files of user 12 along. The notes match as well.
    for (const QString &file : folder.entryList({id + "-*", id + "_*"}, QDir::Files))
        folder.remove(file);
}

bool DeviceImages::isDue(const QString &fileName) const { return QFile::exists(pathOf(fileName + due)); }

void DeviceImages::sendDue(const QString &fileName, const Done &done) {
    const QString note = pathOf(fileName + due);
    if (!QFile::exists(pathOf(fileName)))
        QFile::remove(note);
    // Without a readable note nothing is left to send, which counts as arrived.
    auto header = fromLine<ImageFileData>(contentOf(note));
    if (!header)
        return finish(done, Result::Arrived);
    const std::shared_ptr<QTemporaryFile> copy = temporaryCopy(contentOf(pathOf(fileName)));
    logLine(name, "sendDataToDevice---currentReceivers---", namesOf(hub.currentReceivers()));
    if (!copy || !hub.hasReceiver())
        return finish(done, Result::Due);

    // The length must be that of the bytes that are sent, and the picture may have been replaced
    // since the note was written.
    header->imageLength = copy->size();
    hub.beginImageTransfer();
    // The callback shares `copy` and so keeps the file until the link is done. It has to be called
    // in any case, or the hub would hold its messages on. After a failure the note stays for
    // another attempt.
    sendImageFile(*header, copy->fileName(), [this, done, note, copy](bool isStored) {
        copy->remove();
        if (isStored)
            QFile::remove(note);
        hub.endImageTransfer(); // first, so that what `done` sends goes out at once
        finish(done, isStored ? Result::Arrived : Result::Due);
    });
}

void DeviceImages::finish(const Done &done, Result result) {
    // Without a `done` nobody hears of the result, not even through `postponed`: `sendAllDue` is
    // silent.
    if (done)
        main.post([this, done, result] {
            if (result == Result::Due)
                Q_EMIT postponed();
            done(result);
        });
}

void DeviceImages::sendAllDue() {
    // The hub counts the transfers, so messages wait until the last of these pictures is through.
    for (const QString &note : QDir(Places::imageFolder()).entryList({u'*' + due}, QDir::Files))
        sendDue(note.chopped(due.size()), {});
}

void DeviceImages::sendImageAllFileDataFromQbFiles(qint64 userId, const QString &method) {
    ImageAllFileModel message{method, "ImageAllFileData"};
    for (const QFileInfo &file : QDir(Places::imageFolder()).entryInfoList(QDir::Files, QDir::Name))
        if (const auto header = imageHeader(userId, file.fileName(), file.size()))
            message.imageAllFileData += *header;
    // Sent even if the list is empty.
    hub.send(message);
}
