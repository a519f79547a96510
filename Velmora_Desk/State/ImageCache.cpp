#include "State/ImageCache.h"

#include "Base/Log.h"
#include "Models/Images.h"
#include "Platform/Files/ImageFolder.h"

QUrl ImageCache::source(const QString &fileName, int revision) const {
    QUrl url = imageAddress(fileName);
    if (url.isEmpty())
        logLine("⚠️ QbFilesImageView — file not found");
    else
        url.setQuery(QString::number(revision));
    return url;
}

QUrl ImageCache::appIcon(qint64 userId, qint64 appId) {
    constexpr auto name = "MacDeviceInfo.loadAppIcon — ";
    const QString fileName = appIconFileName(userId, appId);
    if (const QUrl url = imageAddress(fileName); !url.isEmpty()) {
        logLine("✅ ", name, fileName);
        return url;
    }
    const QString legacyName = sentAppIconName(userId, appId);
    if (const QUrl url = imageAddress(legacyName); !url.isEmpty()) {
        logLine("✅ ", name, "legacy ", legacyName);
        return url;
    }
    logLine("⚠️ ", name, "not found for userId=", userId, " appId=", appId);
    return {};
}
