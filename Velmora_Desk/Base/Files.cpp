#include "Base/Files.h"

#include <QDir>
#include <QSaveFile>

QByteArray contentOf(const QString &path) {
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

QString saveFile(const QString &path, const QByteArray &content) {
    QDir().mkpath(QFileInfo(path).path());
    QSaveFile file(path);
    if (file.open(QFile::WriteOnly) && file.write(content) == content.size() && file.commit())
        return {};
    return file.errorString();
}
