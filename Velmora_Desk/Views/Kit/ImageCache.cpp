/*
 * Turns names of pictures into addresses for QML, empty when no file is found. The lookups all go
 * through find(); wallpaper() and appIcon() try a second name when the first isn't there.
 */
#include "Views/Kit/ImageCache.h"

#include "Base/Log.h"
#include "Models/Images.h"
#include "Platform/Files/ImageFolder.h"
#include "Platform/Files/Places.h"

#include <QDir>

namespace {

// Nothing when there is no such file in the image folder.
QUrl find(const QString &fileName, int revision) {
    QUrl url = imageAddress(fileName);
    // A new revision makes a different address, so QML loads the picture afresh instead of taking
    // it from its cache.
    if (!url.isEmpty())
        url.setQuery(QString::number(revision));
    return url;
}

} // namespace

QUrl ImageCache::source(const QString &fileName, int revision) const {
    const QUrl url = find(fileName, revision);
    if (url.isEmpty())
        logLine("⚠️ QbFilesImageView — file not found: ", fileName);
    return url;
}

QUrl ImageCache::wallpaper(const QString &name, int revision) const {
    if (const QUrl url = find(name.endsWith(".png") ? name : name + ".png", revision); !url.isEmpty())
        return url;
    // "dune.jpg" was first sought as "dune.jpg.png"; now the first PNG whose name contains "dune"
    // will do.
    QString bareName = name;
    for (const char *end : {".png", ".jpg", ".jpeg"})
        bareName.remove(end);
    // Every file name contains an empty one, so the filter would let them all through.
    if (bareName.isEmpty())
        return {};
    return find(QDir(Places::imageFolder()).entryList({"*.png"}, QDir::Files).filter(bareName).value(0), revision);
}

QUrl ImageCache::appIcon(qint64 userId, qint64 appId, int revision) const {
    constexpr auto name = "MacDeviceInfo.loadAppIcon — ";
    const QString fileName = appIconFileName(userId, appId);
    if (const QUrl url = find(fileName, revision); !url.isEmpty()) {
        logLine("✅ ", name, fileName);
        return url;
    }
    const QString legacyName = sentAppIconName(userId, appId);
    if (const QUrl url = find(legacyName, revision); !url.isEmpty()) {
        logLine("✅ ", name, "legacy ", legacyName);
        return url;
    }
    logLine("⚠️ ", name, "not found for userId=", userId, " appId=", appId);
    return {};
}
