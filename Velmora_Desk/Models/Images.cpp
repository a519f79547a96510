#include "Models/Images.h"

#include "Base/Text.h"

namespace {

QString storedName(qint64 userId, const QString &imageType, const QString &name) {
    return QString::number(userId) + u'-' + imageType + u'-' + name + ".png";
}

// The `name` that gives this file name; none when the file is another user's, of another type or no picture.
std::optional<QString> nameWithin(QString fileName, qint64 userId, const QString &imageType) {
    const QString prefix = QString::number(userId) + u'-' + imageType + u'-';
    if (!fileName.startsWith(prefix) || !fileName.endsWith(".png", Qt::CaseInsensitive))
        return std::nullopt;
    fileName.chop(4);
    return fileName.remove(prefix);
}

} // namespace

QString appIconFileName(qint64 userId, qint64 appId) { return storedName(userId, "appIcon", QString::number(appId)); }

QString sentAppIconName(qint64 userId, qint64 appId) { return QString("%1_%2.png").arg(userId).arg(appId); }

QString wallpaperFileName(qint64 userId, const QString &imageName) {
    return storedName(userId, "wallpaper", imageName);
}

std::optional<QString> storedImageName(const ImageFileData &header) {
    if (header.imageType == "appIcon")
        return appIconFileName(header.userId, header.appIcon.appId);
    const QString &imageName = header.wallpaper.imageName;
    if (imageName.isEmpty())
        return wallpaperFileName(header.userId, "wallpaper");
    return isPlainFileName(imageName) ? std::optional(wallpaperFileName(header.userId, imageName)) : std::nullopt;
}

std::optional<ImageFileData> imageHeader(qint64 userId, const QString &fileName, qint64 fileSize) {
    ImageFileData header{.userId = userId, .imageLength = fileSize};
    if (const auto imageName = nameWithin(fileName, userId, "wallpaper")) {
        header.imageType = "wallpaper";
        header.wallpaper.imageName = *imageName;
        return header;
    }
    bool isNumber = false;
    const qint64 appId = nameWithin(fileName, userId, "appIcon").value_or(QString()).toLongLong(&isNumber);
    if (!isNumber)
        return std::nullopt;
    header.imageType = "appIcon";
    header.appIcon = {.appId = appId, .imageName = QString::number(userId) + u'_' + QString::number(appId) + ".png"};
    return header;
}
