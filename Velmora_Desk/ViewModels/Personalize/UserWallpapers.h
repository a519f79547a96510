#pragma once

#include "Base/SerialQueue.h"
#include "Hub/DeviceImages.h"
#include "Models/Widgets.h"
#include "State/Published.h"

#include <QImage>

class AppConstants;
class PersonalizeViewModel;

// The user's own pictures, from a file on this computer to the device, and away again. What has begun goes on whatever
// becomes of the screen. Main thread only; pictures are read and written on a thread of their own.
class UserWallpapers : public QObject {
    Q_OBJECT
    PUBLISHED(int, runningUploads, 0)

public:
    struct Picture {
        QImage whole; // upright, as a camera meant it; null when the file can't be read
        QImage preview;
    };

    UserWallpapers(PersonalizeViewModel &model, const AppConstants &constants, DeviceImages &images, Queue &main);

    void readPicture(const QString &file, std::function<void(const Picture &)> done);

    // Stores that part of the picture, named after `sourceFile`, and sends it. Once the device has it, it becomes the
    // background.
    void uploadCroppedWallpaper(QImage picture, QRect crop, const QString &sourceFile);

    // Makes one of the listed wallpapers the background. If the device hasn't got the picture yet, it gets that first.
    void choose(const WallpaperModel &wallpaper);

    // Deletes one of the user's own wallpapers.
    void deleteWallpaper(const QString &imageName);

private:
    void finishUpload(qint64 userId, const QString &name, DeviceImages::Result result);
    Queue &painter();

    PersonalizeViewModel &model;
    const AppConstants &constants;
    DeviceImages &images;
    Queue &main;
    std::optional<SerialQueue> thread; // of its own, since a large picture takes seconds
};
