#include "Views/Kit/ImageCache.h"

#include "Base/Log.h"
#include "Platform/Places.h"

#include <QFileInfo>

QUrl ImageCache::source(const QString &fileName, int revision) const {
    const QFileInfo file(Places::imageFolder() + u'/' + fileName);
    if (fileName.contains('/') || !file.isFile()) {
        logLine("⚠️ QbFilesImageView — file not found: ", fileName);
        return {};
    }
    QUrl url = QUrl::fromLocalFile(file.filePath());
    url.setQuery(QString::number(revision));
    return url;
}
