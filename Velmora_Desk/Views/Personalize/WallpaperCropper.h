#pragma once

#include "ViewModels/Personalize/UserWallpapers.h"

#include <QRectF>

// Lets the person cut a square out of each of the pictures that he has picked, one after another. Places are those of
// the view.
class WallpaperCropper : public QObject {
    Q_OBJECT
    Q_PROPERTY(QImage preview MEMBER preview NOTIFY previewChanged)
    PUBLISHED(bool, showCropper, false)
    PUBLISHED(QRectF, imageFrame) // empty while the picture is being read
    PUBLISHED(QRectF, cropRect)

public:
    explicit WallpaperCropper(UserWallpapers &wallpapers) : wallpapers(wallpapers) {}

    void crop(const QStringList &files);

    Q_INVOKABLE void setViewSize(QSizeF size);

    // A gesture begins, and then tells how far it has come in all.
    Q_INVOKABLE void beginGesture() { gestureStart = cropRect; }
    Q_INVOKABLE void moveChanged(QPointF translation);
    Q_INVOKABLE void resizeChanged(QPointF translation);

    Q_INVOKABLE void saveCrop();
    Q_INVOKABLE void cancelCrop();

Q_SIGNALS:
    void previewChanged();

private:
    void showFirst();
    void show(const UserWallpapers::Picture &read);
    void placePicture();
    QRectF clampToImage(QRectF square) const;
    QRect pixelsToKeep() const;

    UserWallpapers &wallpapers;
    QStringList pendingImages; // the first is the one that is shown
    int reading = 0;           // counts the pictures asked for; only the last one is wanted
    QImage picture, preview;
    QSizeF viewSize;
    QRectF gestureStart;
};
