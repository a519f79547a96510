#include "ViewModels/Personalize/UserWallpapers.h"

#include "Hub/DeviceImages.h"
#include "Platform/Files/ImageFolder.h"
#include "Platform/Files/PictureFiles.h"
#include "Platform/Files/Places.h"
#include "ViewModels/Personalize/PersonalizeViewModel.h"
#include "ViewModels/Personalize/Wallpapers.h"

#include <QImageReader>

namespace {

constexpr int largestPicture = 1024; // megabytes, decoded
constexpr int previewSide = 1600;

} // namespace

UserWallpapers::UserWallpapers(PersonalizeViewModel &model, const AppConstants &constants, DeviceImages &images,
                               Queue &main)
    : model(model), constants(constants), images(images), main(main) {
    QImageReader::setAllocationLimit(largestPicture);
}

void UserWallpapers::readPicture(const QString &file, std::function<void(const Picture &)> done) {
    painter().post([this, file, done] {
        QImageReader reader(file);
        reader.setDecideFormatFromContent(true);
        reader.setAutoTransform(true);
        Picture picture{.whole = reader.read()};
        picture.preview = picture.whole;
        if (picture.whole.isNull())
            logLine("❌ Could not read the picture: ", reader.errorString());
        else if (std::max(picture.whole.width(), picture.whole.height()) > previewSide)
            picture.preview =
                picture.whole.scaled(previewSide, previewSide, Qt::KeepAspectRatio, Qt::SmoothTransformation);
        main.post([done, picture = std::move(picture)] { done(picture); });
    });
}

void UserWallpapers::uploadCroppedWallpaper(QImage picture, QRect crop, const QString &sourceFile) {
    const auto user = constants.currentUserId();
    if (!user)
        return;
    runningUploads = runningUploads + 1;
    painter().post(
        [this, picture = std::move(picture), crop, userId = *user, name = wallpaperNameFor(sourceFile)]() mutable {
            const auto finish = [this, userId, name](bool isSent) { finishUpload(userId, name, isSent); };
            const QByteArray png = pngData(std::exchange(picture, {}).copy(crop));
            if (png.isEmpty()) {
                logLine("❌ Failed to convert cropped image to PNG");
                return main.post(std::bind_front(finish, false));
            }
            saveImageToSoftwareFolder(png, wallpaperFileName(userId, name));
            const auto file = temporaryCopy(png, "❌ Failed to write temp file: ");
            if (!file)
                return main.post(std::bind_front(finish, false));
            images.sendImageToDevice(
                {.userId = userId, .imageLength = png.size(), .imageType = "wallpaper", .wallpaper = {name}},
                file->fileName(), [finish, file](bool isSent) {
                    file->remove();
                    finish(isSent);
                });
        });
}

void UserWallpapers::finishUpload(qint64 userId, const QString &name, bool isSent) {
    logLine("Wallpaper send: ", isSent ? "✅ Success" : "❌ Failed");
    runningUploads = runningUploads - 1;
    if (userId != constants.currentUserId())
        return;
    if (isSent)
        model.selectWallpaper({.imageName = wallpaperFileName(userId, name)});
    model.loadWallpapersForCurrentUser();
}

void UserWallpapers::deleteWallpaper(const QString &imageName) {
    const auto isIt = [&](const WallpaperModel &one) { return !one.isDefault && one.imageName == imageName; };
    if (!model.ensureLoaded() || std::ranges::none_of(model.availableWallpaper(), isIt))
        return;
    if (isIt(model.backgroundImage()))
        model.selectWallpaper(defaultWallpaper().first());

    painter().post([this, imageName, userId = *constants.currentUserId()] {
        QFile file(Places::imageFolder() + u'/' + imageName);
        if (!file.exists())
            logLine("⚠️ File not found: ", file.fileName());
        else if (file.remove())
            logLine("🗑️ Deleted wallpaper: ", imageName);
        else
            return logLine("❌ Error deleting wallpaper: ", file.errorString());
        images.sendImageAllFileDataFromQbFiles(userId, "delete");
        main.post([this] { model.loadWallpapersForCurrentUser(); });
    });
}

Queue &UserWallpapers::painter() {
    constexpr int niceness = 5;
    return thread ? *thread : thread.emplace("wallpapers", niceness);
}
