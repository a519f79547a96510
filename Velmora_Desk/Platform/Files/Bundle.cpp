#include "Platform/Files/Bundle.h"

#include <QCoreApplication>
#include <QDirIterator>

#include <cstdio>
#include <fcntl.h>
#include <sys/wait.h>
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

// For file systems that can't do it in one step: nothing lies at `second` for an instant. A process of its own sees to
// it that this ends, even if the program is killed meanwhile.
bool swapInSteps(const QByteArray &first, const QByteArray &second) {
    const QByteArray aside = first + ".aside";
    const pid_t mover = fork();
    if (mover == 0) {
        setsid();
        if (rename(second, aside) != 0)
            _exit(errno);
        const int failure = rename(first, second) == 0 ? 0 : errno;
        rename(aside, failure == 0 ? first : second);
        _exit(failure);
    }
    int status = 0;
    if (mover > 0 && waitpid(mover, &status, 0) == mover)
        errno = WIFEXITED(status) ? WEXITSTATUS(status) : EINTR;
    return mover > 0 && errno == 0;
}

bool swap(const QString &one, const QString &other) {
    const QByteArray first = QFile::encodeName(one), second = QFile::encodeName(other);
    const bool isDone = renameat2(AT_FDCWD, first, AT_FDCWD, second, RENAME_EXCHANGE) == 0 ||
                        (errno == EINVAL && swapInSteps(first, second));
    if (isDone)
        save(QFileInfo(other).path());
    return isDone;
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

QString install(const QString &fresh, const QString &installed) {
    bool isSaved = QFile::link(fresh, fresh + former) && save(fresh);
    constexpr auto everything = QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot | QDir::NoSymLinks;
    for (QDirIterator entries(fresh, everything, QDirIterator::Subdirectories); isSaved && entries.hasNext();)
        isSaved = save(entries.next());
    return isSaved && swap(fresh, installed) ? QString() : qt_error_string();
}

QString formerOf(const QString &bundle) {
    const QString place = QFile::symLinkTarget(bundle + former);
    return QFile::exists(place) ? place : QString();
}

bool restoreFormer(const QString &bundle) {
    const QString place = formerOf(bundle);
    return !place.isEmpty() && swap(place, bundle);
}

void removeFormer(const QString &bundle) {
    const QString place = formerOf(bundle);
    if (place.isEmpty() || !QFile::remove(bundle + former))
        return;
    save(bundle); // or a power cut could leave half of it as the former one
    QDir(place).removeRecursively();
}

} // namespace Bundle
