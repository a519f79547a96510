#pragma once

#include <QString>

class QSaveFile;

// Empty when the file can't be read.
QByteArray contentOf(const QString &path);

// Puts a file in place whole, with its folder. Empty on success, else the reason, and the old file stays.
QString saveFile(const QString &path, const QByteArray &content);

// Does the same with a file that was written piece by piece. Its `commit` alone would put a cut one in place when the
// disk is full.
QString putInPlace(QSaveFile &file);
