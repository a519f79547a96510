#pragma once

#include <QImage>
#include <QUrl>

#include <optional>

// A picture as it is kept and sent. Empty when it can't be written. Usable from any thread.
QByteArray pngData(const QImage &image);

// Puts a picture into the image folder in place of the one of that name, never half of it, and returns its path. None,
// with a console line, when that can't be done or the name is not a plain one. Usable from any thread.
std::optional<QString> saveImageToSoftwareFolder(const QByteArray &bytes, const QString &fileName);

// Where to read a picture of the image folder; empty when there is none. A picture that was replaced has another
// address, so that nobody takes it for one that they have read already.
QUrl imageAddress(const QString &fileName);
