#include "Platform/Files/ImageFolder.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Platform/Files/Places.h"

#include <QDateTime>
#include <QFileInfo>

#include <cstdio>

std::optional<QString> saveImageToSoftwareFolder(const QByteArray &bytes, const QString &fileName) {
    if (!isPlainFileName(fileName)) {
        logLine("❌ No name for a picture: ", fileName);
        return std::nullopt;
    }
    const QString path = Places::imageFolder() + u'/' + fileName;
    QFile file(path + ".tmp");
    const bool written = file.open(QFile::WriteOnly) && file.write(bytes) == bytes.size() && file.flush();
    file.close();
    if (written && std::rename(QFile::encodeName(file.fileName()), QFile::encodeName(path)) == 0)
        return path;
    logLine("❌ Could not store the picture ", fileName);
    file.remove();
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
