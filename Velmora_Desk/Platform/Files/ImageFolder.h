#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

// Puts a picture into the image folder in place of the one of that name, never half of it, and returns its path. None,
// with a console line, when that can't be done or the name is not a plain one. Usable from any thread.
std::optional<QString> saveImageToSoftwareFolder(const QByteArray &bytes, const QString &fileName);
