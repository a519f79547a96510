#pragma once

#include "Models/Widgets.h"

#include <QImage>

// The six that the device has, too. The first is the one to fall back on.
const QList<WallpaperModel> &defaultWallpaper();

// The built-in wallpapers, then the user's own from the image folder, the oldest first.
QList<WallpaperModel> listWallpapers(qint64 userId);

// The wallpaper that a stored background name means.
std::optional<WallpaperModel> findWallpaper(const QList<WallpaperModel> &wallpapers, qint64 userId,
                                            const QString &name);

// The name that the device gets for a picture that was cut from this file: a plain one that no other picture of the
// user has.
QString wallpaperNameFor(qint64 userId, const QString &sourceFile);

// What people call a picture, written into it: its name can't always say that.
void setWallpaperLabel(QImage &picture, const QString &label);
