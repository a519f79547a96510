/*
 * Takes a picture file through reading, cropping, naming and sending until it is the background,
 * and deletes such pictures again. Decoding, cropping and file removal are posted to one worker
 * queue, and what the worker finds goes back through the main queue or a result callback. The
 * number of running uploads goes up before a send is started and down in its callback. The user's
 * id is noted at the start and compared at the end, because another account may be current by
 * then.
 */
#include "ViewModels/Personalize/UserWallpapers.h"

#include "Hub/DeviceImages.h"
#include "Platform/Files/ImageFolder.h"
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
    // The limit is static in Qt and so holds for every image reader in the process. A picture that
    // would need more memory when decoded fails to read and comes out null.
    QImageReader::setAllocationLimit(largestPicture);
}

void UserWallpapers::readPicture(const QString &file, std::function<void(const Picture &)> done) {
    painter().post([this, file, done] {
        QImageReader reader(file);
        // The bytes decide, not the file's ending, so a JPEG that is called .png can still be
        // read.
        reader.setDecideFormatFromContent(true);
        reader.setAutoTransform(true);
        Picture picture{.whole = reader.read()};
        // Images share their pixels until one is changed, so a picture that is small enough costs
        // no second copy.
        picture.preview = picture.whole;
        if (picture.whole.isNull())
            logLine("❌ Could not read the picture: ", reader.errorString());
        else if (std::max(picture.whole.width(), picture.whole.height()) > previewSide)
            picture.preview =
                picture.whole.scaled(previewSide, previewSide, Qt::KeepAspectRatio, Qt::SmoothTransformation);
        main.post([this, done, file, picture = std::move(picture)] {
            if (picture.whole.isNull())
                model.toast.show(QFileInfo(file).fileName() + " can't be read.", 3s);
            // This runs for a null picture as well, after the toast, so `done` has to expect one.
            done(picture);
        });
    });
}

void UserWallpapers::uploadCroppedWallpaper(QImage picture, QRect crop, const QString &sourceFile) {
    const auto user = constants.currentUserId();
    if (!user)
        return;
    runningUploads = runningUploads + 1;
    painter().post([this, picture = std::move(picture), crop, userId = *user, sourceFile]() mutable {
        // The exchange empties the captured image, so this task doesn't hold the large original
        // while the PNG is made and handed over.
        QImage cropped = std::exchange(picture, {}).copy(crop);
        setWallpaperLabel(cropped, QFileInfo(sourceFile).completeBaseName());
        const QString name = wallpaperNameFor(userId, sourceFile);
        images.keepAndSend({.userId = userId, .imageType = "wallpaper", .wallpaper = {name}}, pngData(cropped),
                           [this, userId, name](DeviceImages::Result result) { finishUpload(userId, name, result); });
    });
}

void UserWallpapers::finishUpload(qint64 userId, const QString &name, DeviceImages::Result result) {
    const bool isSent = result == DeviceImages::Result::Arrived;
    logLine("Wallpaper send: ", isSent ? "✅ Success" : "❌ Failed");
    // The count has to fall before the check of the account, or a change of user would leave it
    // too high for good.
    runningUploads = runningUploads - 1;
    if (userId != constants.currentUserId())
        return;
    if (result == DeviceImages::Result::NotKept)
        model.toast.show("The picture could not be saved.");
    if (isSent)
        model.selectWallpaper({.imageName = wallpaperFileName(userId, name)});
    model.loadUserPersonalizeDBData();
}

void UserWallpapers::choose(const WallpaperModel &wallpaper) {
    const auto user = constants.currentUserId();
    if (wallpaper.isDefault || !images.isDue(wallpaper.imageName)) {
        model.selectWallpaper(wallpaper);
        return;
    }
    runningUploads = runningUploads + 1;
    // The user is compared again when the result comes. After a failed send or a change of account
    // the background is left alone.
    images.sendDue(wallpaper.imageName, [this, user, wallpaper](DeviceImages::Result result) {
        runningUploads = runningUploads - 1;
        if (result == DeviceImages::Result::Arrived && user == constants.currentUserId())
            model.selectWallpaper(wallpaper);
    });
}

void UserWallpapers::deleteWallpaper(const QString &imageName) {
    const auto user = constants.currentUserId();
    const auto isIt = [&](const WallpaperModel &one) { return !one.isDefault && one.imageName == imageName; };
    // The name has to be that of a listed picture of the user's own, since it becomes part of a
    // file path below.
    if (!user || std::ranges::none_of(model.availableWallpaper(), isIt))
        return;
    if (isIt(model.backgroundImage()) && !model.selectWallpaper(defaultWallpaper().first()))
        return; // the background still needs its picture

    painter().post([this, imageName, userId = *user] {
        QFile file(Places::imageFolder() + u'/' + imageName);
        // A file that is gone already counts as deleted, and the data and the list are still
        // brought up to date. A failed removal returns before both.
        if (!file.exists())
            logLine("⚠️ The wallpaper's file was not found");
        else if (file.remove())
            logLine("🗑️ Deleted a wallpaper");
        else
            return logLine("❌ Error deleting wallpaper: ", file.errorString());
        images.sendImageAllFileDataFromQbFiles(userId, "delete");
        main.post([this] { model.loadUserPersonalizeDBData(); });
    });
}

Queue &UserWallpapers::painter() {
    constexpr int niceness = 5;
    // The thread starts with the first task and is used again for the later ones.
    return thread ? *thread : thread.emplace("wallpapers", niceness);
}
