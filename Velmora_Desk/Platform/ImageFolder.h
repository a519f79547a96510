#pragma once

#include <QByteArray>
#include <QString>

// Puts a picture into the image folder in place of the one of that name, never half of it. `fileName` must be a plain
// one. False, with a console line, when it can't be stored. Usable from any thread.
bool saveToImageFolder(const QByteArray &bytes, const QString &fileName);
