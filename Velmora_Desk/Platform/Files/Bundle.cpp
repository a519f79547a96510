#include "Platform/Files/Bundle.h"

#include <QCoreApplication>
#include <QDirIterator>

#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

namespace Bundle {
namespace {

constexpr auto former = "/former"; // a link

// Waits until a file or folder is on the disk.
bool save(const QString &path) {
    const int file = open(QFile::encodeName(path), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return false;
    const bool isSaved = fsync(file) == 0;
    close(file);
    return isSaved;
}

} // namespace

QString running() {
    const QString folder = QCoreApplication::applicationDirPath();
    return folder.endsWith(".app") ? folder : QString();
}

QString programIn(const QString &bundle) { return bundle + "/Velmora_Desk"; }

QString versionOf(const QString &bundle) {
    QFile file(bundle + "/version");
    return !bundle.isEmpty() && file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readLine().trimmed()) : QString();
}

QString exchange(const QString &fresh, const QString &installed) {
    bool isSaved = save(fresh);
    constexpr auto everything = QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot | QDir::NoSymLinks;
    for (QDirIterator entries(fresh, everything, QDirIterator::Subdirectories); isSaved && entries.hasNext();)
        isSaved = save(entries.next());
    const QByteArray one = QFile::encodeName(fresh), other = QFile::encodeName(installed);
    if (!isSaved || renameat2(AT_FDCWD, one, AT_FDCWD, other, RENAME_EXCHANGE) != 0)
        return qt_error_string();
    save(QFileInfo(installed).path());
    return {};
}

QString install(const QString &fresh, const QString &installed) {
    return QFile::link(fresh, fresh + former) ? exchange(fresh, installed) : qt_error_string();
}

QString formerOf(const QString &bundle) {
    const QString place = QFile::symLinkTarget(bundle + former);
    return QFile::exists(place) ? place : QString();
}

void forgetFormer(const QString &bundle) {
    if (QFile::remove(bundle + former))
        save(bundle); // before the other one is deleted, or a power cut could leave half of it as the former one
}

} // namespace Bundle
