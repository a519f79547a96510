#pragma once

#include <QImage>
#include <QTemporaryFile>

#include <memory>

// Pictures on their way to the device. Usable from any thread.

// Empty when the picture can't be written.
QByteArray pngData(const QImage &image);

// What the link reads from, since the stored file may be replaced or deleted while it does. It goes with its last
// owner. None, with a console line that begins with `failure`, when it can't be written.
std::shared_ptr<QTemporaryFile> temporaryCopy(const QByteArray &png, const QString &failure);
