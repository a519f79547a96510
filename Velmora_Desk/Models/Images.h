#pragma once

#include "Models/Record.h"

// Pictures and the device application's package travel as raw bytes behind one of these headers.

struct WallpaperData {
    QString imageName; // empty in an icon's header
    RECORD(WallpaperData, imageName)
};

struct AppIconData {
    qint64 appId = 0; // 0 in a wallpaper's header
    QString appName;
    QString imageName; // "3_17.png"; empty in a wallpaper's header
    RECORD(AppIconData, appId, appName, imageName)
};

struct ImageFileData {
    qint64 userId = 0;
    qint64 imageLength = 0; // how many bytes follow
    QString imageType;      // "appIcon" or "wallpaper"
    WallpaperData wallpaper;
    AppIconData appIcon;
    RECORD(ImageFileData, userId, imageLength, imageType, wallpaper, appIcon)
};

// The header of a picture, in both directions. The device's headers are known by this form, whatever their `dataType`.
struct ImageFileModel {
    QString method;
    QString dataType;
    ImageFileData imageFileData;
    RECORD(ImageFileModel, method, dataType, imageFileData)
};

struct ImageReceivedData {
    bool imageSyncDone = false; // the picture was stored
    QString imageType;          // as in its header
    QString imageName;          // of the stored file
    RECORD(ImageReceivedData, imageSyncDone, imageType, imageName)
};

// "ImageReceivedData": the answer to a picture, in both directions.
struct ImageReceivedModel {
    QString method;
    QString dataType;
    ImageReceivedData imageReceivedData;
    RECORD(ImageReceivedModel, method, dataType, imageReceivedData)
};

// "ImageAllFileData": the pictures that a user has. Only to the device.
struct ImageAllFileModel {
    QString method;
    QString dataType;
    QList<ImageFileData> imageAllFileData;
    RECORD(ImageAllFileModel, method, dataType, imageAllFileData)
};

struct ApkFileData {
    qint64 apkLength = 0; // how many bytes follow
    QString currentVersion;
    std::optional<QString> latestUpdateDate;
    RECORD(ApkFileData, apkLength, currentVersion, latestUpdateDate)
};

// "ApkFileData": the header of the device application's package. Only to the device.
struct ApkFileModel {
    QString method;
    QString dataType;
    ApkFileData apkFileData;
    RECORD(ApkFileModel, method, dataType, apkFileData)
};

// "3-appIcon-17.png", in the image folder.
QString appIconFileName(qint64 userId, qint64 appId);
// The name under which that icon goes to the device; older copies here have it too.
QString sentAppIconName(qint64 userId, qint64 appId);
// "3-wallpaper-Beach_day.png", in the image folder.
QString wallpaperFileName(qint64 userId, const QString &imageName);

// The name in the image folder for the picture behind this header; none when the header's name is not a plain one.
std::optional<QString> storedImageName(const ImageFileData &header);

// The header for sending a file of the image folder; none when its name is not one of this user's pictures.
std::optional<ImageFileData> imageHeader(qint64 userId, const QString &fileName, qint64 fileSize);
