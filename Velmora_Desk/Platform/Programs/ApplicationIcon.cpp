#include "Platform/Programs/ApplicationIcon.h"

#include <QDir>
#include <QIcon>
#include <QPixmap>

#include <mutex>

QImage applicationIcon(const QString &name, int size) {
    // Qt's icon theme isn't made for several threads. Only this function uses it, one thread at a time.
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    const QIcon icon = QDir::isAbsolutePath(name) ? QIcon(name) : QIcon::fromTheme(name);
    const QImage image = icon.pixmap(QSize(size, size), 1).toImage();
    return image.isNull() ? QIcon(":/images/unknown_application.svg").pixmap(QSize(size, size), 1).toImage() : image;
}
