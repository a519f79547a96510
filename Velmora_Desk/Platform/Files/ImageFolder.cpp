#include "Platform/Files/ImageFolder.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Platform/Files/Places.h"

#include <QBuffer>
#include <QDateTime>
#include <QFileInfo>

QByteArray pngData(const QImage &image) {
    QBuffer buffer;
    return buffer.open(QBuffer::WriteOnly) && image.save(&buffer, "PNG") ? buffer.data() : QByteArray();
}

std::optional<QString> saveImageToSoftwareFolder(const QByteArray &bytes, const QString &fileName) {
    if (!isPlainFileName(fileName)) {
        logLine("❌ This is no name for a picture");
        return std::nullopt;
    }
    const QString path = Places::imageFolder() + u'/' + fileName;
    const QString error = saveFile(path, bytes);
    if (error.isEmpty())
        return path;
    logLine("❌ Could not store a picture: ", error);
    return std::nullopt;
}

QUrl imageAddress(const QString &fileName) {
    const QFileInfo file(Places::imageFolder() + u'/' + fileName);
    if (!isPlainFileName(fileName) || !file.isFile())
        return {};
    QUrl url = QUrl::fromLocalFile(file.filePath());
    url.setQuery(QString("%1-%2").arg(file.lastModified().toMSecsSinceEpoch()).arg(file.size()));
    return url;
}
