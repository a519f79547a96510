#include "Platform/Files/PictureFiles.h"

#include "Base/Log.h"

#include <QBuffer>
#include <QDir>

QByteArray pngData(const QImage &image) {
    QBuffer buffer;
    return buffer.open(QBuffer::WriteOnly) && image.save(&buffer, "PNG") ? buffer.data() : QByteArray();
}

std::shared_ptr<QTemporaryFile> temporaryCopy(const QByteArray &png, const QString &failure) {
    auto file = std::make_shared<QTemporaryFile>(QDir::temp().filePath("picture_XXXXXX.png"));
    if (file->open() && file->write(png) == png.size() && file->flush())
        return file;
    logLine(failure, file->errorString());
    return nullptr;
}
