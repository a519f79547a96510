#include "Platform/ImageFolder.h"

#include "Base/Log.h"
#include "Platform/Places.h"

#include <QFile>

#include <cstdio>

bool saveToImageFolder(const QByteArray &bytes, const QString &fileName) {
    const QString path = Places::imageFolder() + u'/' + fileName;
    QFile file(path + ".tmp");
    const bool written = file.open(QFile::WriteOnly) && file.write(bytes) == bytes.size() && file.flush();
    file.close();
    if (written && std::rename(QFile::encodeName(file.fileName()), QFile::encodeName(path)) == 0)
        return true;
    logLine("❌ Could not store the picture ", fileName);
    file.remove();
    return false;
}
