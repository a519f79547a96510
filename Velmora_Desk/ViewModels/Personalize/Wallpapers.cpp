/*
 * Lists the wallpapers a user can choose from and translates between the names involved. A user's
 * own picture is a PNG file whose name holds the user and a plain name, while the title that
 * people see is stored as text inside the picture. The name is made and the label set before a
 * picture is stored; listing reads both back, and a stored background name is then looked up in
 * that list.
 */
#include "ViewModels/Personalize/Wallpapers.h"

#include "Models/Images.h"
#include "Platform/Files/Places.h"

#include <QDateTime>
#include <QDir>
#include <QImageReader>
#include <QRegularExpression>

namespace {

constexpr qint64 smallestPicture = 101; // bytes
constexpr int longestName = 100;        // our own file names hold it, and more
const QString labelKey = "Title";

// Not every file system records when a file was made; the last change stands in for it there.
QDateTime creationTime(const QFileInfo &file) {
    const QDateTime birth = file.birthTime();
    return birth.isValid() ? birth : file.lastModified();
}

} // namespace

const QList<WallpaperModel> &defaultWallpaper() {
    static const QList<WallpaperModel> wallpapers{{true, "Prism", "prism"},     {true, "Peaks", "peaks"},
                                                  {true, "Mirror", "mirror"},   {true, "Fleet", "fleet"},
                                                  {true, "Eclipse", "eclipse"}, {true, "Abyss", "abyss"}};
    return wallpapers;
}

QList<WallpaperModel> listWallpapers(qint64 userId) {
    // The prefix is the file name for an empty wallpaper name without its ending, so
    // wallpaperFileName has to put the name last, right before ".png".
    const QString end = ".png", prefix = wallpaperFileName(userId, {}).chopped(end.size());
    QFileInfoList files = QDir(Places::imageFolder()).entryInfoList(QDir::Files, QDir::Name);
    files.removeIf([&](const QFileInfo &file) {
        return !file.fileName().startsWith(prefix) || !file.fileName().endsWith(end, Qt::CaseInsensitive) ||
               file.size() < smallestPicture;
    });
    // A stable sort leaves files with equal times in the order of their names, as the folder
    // listing gave them.
    std::ranges::stable_sort(files, {}, creationTime);

    QList<WallpaperModel> wallpapers = defaultWallpaper();
    for (const QFileInfo &file : std::as_const(files)) {
        // Asking for the size normally needs just the header, so the pictures aren't decoded here.
        // A file without a valid size is left out.
        QImageReader picture(file.filePath());
        if (!picture.size().isValid())
            continue;
        const QString label = picture.text(labelKey);
        const QString name = file.fileName().sliced(prefix.size()).chopped(end.size());
        // Without a label the plain name serves, with blanks for underscores: "my_cat" is shown as
        // "my cat". The copy keeps `name` itself unchanged.
        wallpapers += {false, label.isEmpty() ? QString(name).replace(u'_', u' ') : label, file.fileName()};
    }
    return wallpapers;
}

std::optional<WallpaperModel> findWallpaper(const QList<WallpaperModel> &wallpapers, qint64 userId,
                                            const QString &name) {
    // An empty name is contained in every other, so the third test would pick the first of the
    // user's own pictures.
    if (name.isEmpty())
        return std::nullopt;
    // The ways to recognise it, the surest first.
    const std::function<bool(const WallpaperModel &)> tests[] = {
        [&](const WallpaperModel &one) { return one.imageName == name; },
        [&](const WallpaperModel &one) { return one.imageName == wallpaperFileName(userId, name); },
        [&](const WallpaperModel &one) { return !one.isDefault && one.imageName.contains(name); },
        [&](const WallpaperModel &one) { return !one.isDefault && name.contains(one.imageName); }};
    // One test goes through the whole list before the next begins, so an exact match at the end
    // wins over a loose one at the start.
    for (const auto &test : tests)
        if (const auto found = std::ranges::find_if(wallpapers, test); found != wallpapers.end())
            return *found;
    return std::nullopt;
}

QString wallpaperNameFor(qint64 userId, const QString &sourceFile) {
    static const QRegularExpression others("[^A-Za-z0-9_\\-]"), anything("[A-Za-z0-9]");
    // "Été 2024.jpg" becomes "_t__2024". A name of which nothing but underscores and hyphens
    // remains is replaced by "picture" below.
    QString name = QFileInfo(sourceFile).completeBaseName().left(longestName).replace(others, "_");
    // Stored names are cut after "-wallpaper-", so a picture's own name must not hold it.
    name.replace("-wallpaper-", "_wallpaper_");
    if (!name.contains(anything))
        name = "picture";
    // Nor the name of a built-in wallpaper: the device would show that one.
    const auto isTaken = [&](const QString &candidate) {
        return std::ranges::count(defaultWallpaper(), candidate, &WallpaperModel::imageName) > 0 ||
               QFile::exists(Places::imageFolder() + u'/' + wallpaperFileName(userId, candidate));
    };
    QString candidate = name;
    // For "peaks.jpg" the first candidate is a built-in name, so it becomes "peaks_2", or
    // "peaks_3" if the user has that file. The number comes after the cut, so the result can be
    // longer than longestName.
    for (int number = 2; isTaken(candidate); ++number)
        candidate = name + u'_' + QString::number(number);
    return candidate;
}

// The text goes into the file along with the pixels, so it has to be set before the image is
// encoded. listWallpapers reads it back under the same key.
void setWallpaperLabel(QImage &picture, const QString &label) { picture.setText(labelKey, label); }
