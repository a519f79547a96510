#include "Base/Files.h"

#include <QDir>
#include <QSaveFile>

#include <unistd.h>

QByteArray contentOf(const QString &path) {
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

QString saveFile(const QString &path, const QByteArray &content) {
    QDir().mkpath(QFileInfo(path).path());
    QSaveFile file(path);
    if (!file.open(QFile::WriteOnly))
        return file.errorString();
    return file.write(content) == content.size() ? putInPlace(file) : qt_error_string();
}

// The file itself keeps no reason for a write that was cut short.
QString putInPlace(QSaveFile &file) {
    return file.flush() && fsync(file.handle()) == 0 && file.commit() ? QString() : qt_error_string();
}
