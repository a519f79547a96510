#pragma once

#include "Models/Widgets.h"

#include <QImage>

// The six built-in wallpapers, which the device has, too. The first is the default.
const QList<WallpaperModel> &defaultWallpaper();

// The built-in wallpapers, then the user's own from the image folder, the oldest first.
QList<WallpaperModel> listWallpapers(qint64 userId);

// The wallpaper that a stored background name means.
std::optional<WallpaperModel> findWallpaper(const QList<WallpaperModel> &wallpapers, qint64 userId,
                                            const QString &name);

// The name that the device gets for a picture that was cut from this file: a plain one that no other picture of the
// user has.
QString wallpaperNameFor(qint64 userId, const QString &sourceFile);

// Writes into the picture what the person calls it: its file name can't hold every name.
void setWallpaperLabel(QImage &picture, const QString &label);
