/*
 * Takes pictures of the screen in two ways. grabScreen() reads the pixels directly, and
 * ScreenshotArea has a part of them marked before it passes that to keepScreenshot();
 * requestScreenshot() asks the desktop's portal, whose answer names a file and arrives later.
 * Either way the picture ends on the clipboard or in a file.
 */
#include "Platform/Windows/Screenshot.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Platform/Portal.h"
#include "Platform/Windows/ScreenAreas.h"
#include "Platform/Windows/WaylandClipboard.h"

#include <QClipboard>
#include <QCursor>
#include <QDateTime>
#include <QDir>
#include <QGuiApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QSaveFile>
#include <QScreen>
#include <QStandardPaths>
#include <QUrl>

namespace {

QDir picturesFolder() {
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::PicturesLocation));
    folder.mkpath(".");
    return folder;
}

} // namespace

QImage grabScreen() { return screenWithPointer().grabWindow().toImage(); }

void keepScreenshot(const QImage &image, bool toClipboard) {
    if (toClipboard)
        return QGuiApplication::clipboard()->setImage(image);
    const QDir folder = picturesFolder();
    const QString name = folder.filePath("Screenshot " + QDateTime::currentDateTime().toString("yyyy-MM-dd HH.mm.ss"));
    QString path = name + ".png";
    // A second picture within the same second gets " (2)", the next one " (3)", so none replaces
    // another.
    for (int number = 2; QFile::exists(path); ++number)
        path = name + " (" + QString::number(number) + ").png";
    QSaveFile file(path);
    // An image that fails to encode never reaches putInPlace(), and QSaveFile drops what isn't
    // committed.
    if (!file.open(QFile::WriteOnly) || !image.save(&file, "PNG") || !putInPlace(file).isEmpty())
        logLine("❌ The screenshot can't be stored in ", path);
}

void requestScreenshot(bool ofArea, bool toClipboard, WaylandClipboard *clipboard) {
    picturesFolder(); // KDE takes none without it
    Portal::ask(qGuiApp, "org.freedesktop.portal.Screenshot", "Screenshot", {Portal::frontWindow()},
                {{"interactive", ofArea}}, [toClipboard, clipboard](Portal::Answer answer, const QVariantMap &results) {
                    if (answer != Portal::Answer::Yes)
                        return logLine("⚠️ The desktop has taken no screenshot: ", int(answer));
                    const QString file = QUrl(results["uri"].toString()).toLocalFile();
                    if (!toClipboard)
                        return;
                    // Read whole before the file is removed below. One that is empty or can't be
                    // read stays on the disk.
                    const QByteArray picture = contentOf(file);
                    if (picture.isEmpty())
                        return logLine("❌ The desktop's screenshot can't be read");
                    if (clipboard)
                        clipboard->offer({{"image/png", picture}});
                    else
                        keepScreenshot(QImage::fromData(picture), toClipboard);
                    QFile::remove(file);
                });
}

// The image member is grabbed before this body runs, so the window isn't in its own picture.
ScreenshotArea::ScreenshotArea(bool toClipboard) : toClipboard(toClipboard) {
    setScreen(&screenWithPointer());
    setFlags(Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint);
    setCursor(Qt::CrossCursor);
    showFullScreen();
    requestActivate();
}

void ScreenshotArea::paintEvent(QPaintEvent *) {
    QPainter painter(this);
    const QRect all(QPoint(), size());
    painter.drawImage(all, image);
    // Leaves out the marked area, so only the rest is darkened; with nothing marked, that is
    // everything.
    painter.setClipRegion(QRegion(all) - area);
    painter.fillRect(all, QColor(0, 0, 0, 96));
}

void ScreenshotArea::mousePressEvent(QMouseEvent *event) { corner = event->pos(); }

void ScreenshotArea::mouseMoveEvent(QMouseEvent *event) {
    if (!event->buttons())
        return;
    area = QRect::span(corner, event->pos());
    update();
}

void ScreenshotArea::mouseReleaseEvent(QMouseEvent *) {
    // The mouse counts in Qt's scaled pixels, the image in real ones. With an image 3840 wide in a
    // window of 1920 the scale is 2, and an area that starts at 100 is cut out from 200.
    const qreal scale = image.width() / qreal(width());
    if (!area.isEmpty())
        keepScreenshot(image.copy(QRectF(QPointF(area.topLeft()) * scale, QSizeF(area.size()) * scale).toRect()),
                       toClipboard);
    finish();
}

void ScreenshotArea::keyPressEvent(QKeyEvent *) { finish(); }

void ScreenshotArea::finish() {
    close();
    // Called from the window's own event handlers, so it may go only after they return. That
    // requires a window created with new.
    deleteLater();
}
