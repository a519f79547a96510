#pragma once

#include <QString>

// Empty when the file can't be read.
QByteArray contentOf(const QString &path);

// Puts a file in place whole, with its folder. Empty on success, else the reason.
QString saveFile(const QString &path, const QByteArray &content);
