/*
 * Works through a queue of picked files: each is read, fitted into the view and covered with a
 * square that gestures move or resize. Saving or cancelling takes the first file off the queue and
 * goes on to the next, until the cropper hides. The frame and the square are in view coordinates;
 * only `pixelsToKeep` turns them into pixels of the picture.
 */
#include "Views/Personalize/WallpaperCropper.h"

#include <QPointer>

namespace {

constexpr qreal firstShare = 0.6; // of the picture's shorter side
constexpr qreal smallestSide = 50;

QRectF centred(QSizeF size, QPointF centre) { return {centre - QPointF(size.width(), size.height()) / 2, size}; }

} // namespace

void WallpaperCropper::crop(const QStringList &files) {
    pendingImages = files;
    showFirst();
}

void WallpaperCropper::showFirst() {
    // Empties the frame at once, so that `saveCrop` does nothing until the next picture has been
    // read.
    show({});
    showCropper = !pendingImages.isEmpty();
    const int asked = ++reading;
    if (!showCropper)
        return;
    wallpapers.readPicture(pendingImages.first(), [this, self = QPointer(this), asked](const auto &read) {
        // The answer may come after this object is gone, or after a newer request has raised
        // `reading`; both are dropped. A picture that could not be read is skipped like a
        // cancelled one.
        if (self && asked == reading)
            read.whole.isNull() ? cancelCrop() : show(read);
    });
}

void WallpaperCropper::show(const UserWallpapers::Picture &read) {
    picture = read.whole;
    preview = read.preview;
    Q_EMIT previewChanged();
    imageFrame = QRectF();
    cropRect = QRectF();
    placePicture();
}

void WallpaperCropper::setViewSize(QSizeF size) {
    viewSize = size;
    placePicture();
}

// The square keeps what it holds when the view changes its size.
void WallpaperCropper::placePicture() {
    if (picture.isNull() || viewSize.isEmpty())
        return;
    const QRectF before = imageFrame, square = cropRect;
    const QRectF frame =
        centred(QSizeF(picture.size()).scaled(viewSize, Qt::KeepAspectRatio), QRectF({}, viewSize).center());
    imageFrame = frame;
    if (before.isEmpty()) {
        // A 4000x3000 picture in an 800x800 view gets an 800x600 frame, and so a square of 0.6 *
        // 600 = 360.
        const qreal side = firstShare * std::min(frame.width(), frame.height());
        cropRect = centred({side, side}, frame.center());
    } else {
        const qreal scale = frame.width() / before.width();
        cropRect = QRectF(frame.topLeft() + (square.topLeft() - before.topLeft()) * scale, square.size() * scale);
    }
}

void WallpaperCropper::moveChanged(QPointF translation) {
    cropRect = clampToImage(gestureStart.translated(translation));
}

void WallpaperCropper::resizeChanged(QPointF translation) {
    const QPointF room = imageFrame.value().bottomRight() - gestureStart.topLeft();
    // The top left corner stays put. The room up to the frame's edge outweighs the smallest side,
    // so close to the edge the square may be smaller than 50.
    const qreal side = std::min({std::max(gestureStart.width() + translation.x(), smallestSide), room.x(), room.y()});
    cropRect = QRectF(gestureStart.topLeft(), QSizeF(side, side));
}

QRectF WallpaperCropper::clampToImage(QRectF square) const {
    square.moveTo(
        std::min(std::max(square.x(), imageFrame.value().left()), imageFrame.value().right() - square.width()),
        std::min(std::max(square.y(), imageFrame.value().top()), imageFrame.value().bottom() - square.height()));
    return square;
}

void WallpaperCropper::saveCrop() {
    if (imageFrame.value().isEmpty())
        return;
    // Must come before the move, since the picture's size is needed for it.
    const QRect pixels = pixelsToKeep();
    wallpapers.uploadCroppedWallpaper(std::move(picture), pixels, pendingImages.takeFirst());
    showFirst();
}

// Rounded so that it stays a square and inside the picture.
QRect WallpaperCropper::pixelsToKeep() const {
    const qreal scale = picture.width() / imageFrame.value().width();
    const QPoint corner = ((cropRect.value().topLeft() - imageFrame.value().topLeft()) * scale).toPoint();
    const int side =
        std::clamp(qRound(cropRect.value().width() * scale), 1, std::min(picture.width(), picture.height()));
    return {std::clamp(corner.x(), 0, picture.width() - side), std::clamp(corner.y(), 0, picture.height() - side), side,
            side};
}

void WallpaperCropper::cancelCrop() {
    if (!pendingImages.isEmpty())
        pendingImages.removeFirst();
    showFirst();
}
