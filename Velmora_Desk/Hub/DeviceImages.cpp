#include "Hub/DeviceImages.h"

#include "Base/Log.h"
#include "Platform/Files/Places.h"

#include <QDir>

namespace {

constexpr auto name = "#####-----DataCentralManager----";

} // namespace

void DeviceImages::sendImageToDevice(const ImageFileData &header, const QString &file, Done done) {
    logLine(name, "sendDataToDevice---imageUrl---file://", file);
    logLine(name, "sendDataToDevice---currentReceivers---", namesOf(hub.currentReceivers()));
    if (!hub.hasReceiver())
        return main.post([done] { done(false); });
    hub.beginImageTransfer();
    sendImageFile(header, file, [this, done](bool isStored) {
        hub.endImageTransfer(); // first, so that what `done` sends goes out at once
        main.post([done, isStored] { done(isStored); });
    });
}

void DeviceImages::sendImageAllFileDataFromQbFiles(qint64 userId, const QString &method) {
    ImageAllFileModel message{method, "ImageAllFileData"};
    for (const QFileInfo &file : QDir(Places::imageFolder()).entryInfoList(QDir::Files, QDir::Name))
        if (const auto header = imageHeader(userId, file.fileName(), file.size()))
            message.imageAllFileData += *header;
    const QByteArray text = toLine(message);
    logLine("#####----DataCentralManager----sendImageAllFileDataFromQbFiles---", text);
    hub.sendDataToDevice(text);
}
