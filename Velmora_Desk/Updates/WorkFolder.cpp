#include "Updates/WorkFolder.h"

#include "Base/Files.h"
#include "Base/Text.h"
#include "Platform/Files/Places.h"
#include "Updates/UpdateRun.h"

#include <QDir>

namespace {

constexpr auto versionFile = ".version";

}

WorkFolder::WorkFolder(const QString &name, bool stillNeeded) : path(pathOf(name)) {
    if (!stillNeeded || !QFile::exists(path))
        makeEmptyFolder(path);
}

QString WorkFolder::keptFile(const QString &name) const {
    QStringList files = QDir(path).entryList(QDir::Files, QDir::Time);
    files.removeIf([](const QString &each) { return each.contains(".part"); }); // not whole, or refused
    return file(files.value(0, name));
}

void WorkFolder::keep(const QString &fresh, const QString &place, const QString &version) const {
    QFile::remove(file(versionFile)); // a sudden end must not leave the old one beside the new file
    QDir(place).removeRecursively();
    if (std::rename(QFile::encodeName(fresh), QFile::encodeName(place)) != 0)
        throw UpdateError{qt_error_string()};
    if (const QString error = saveFile(file(versionFile), version.toUtf8()); !error.isEmpty())
        throw UpdateError{error};
}

QString WorkFolder::version() const { return contentOf(file(versionFile)); }

QString WorkFolder::pathOf(const QString &name) { return Places::dataFolder() + "/Updating/" + name; }

bool WorkFolder::isInUse(const QString &name) { return Tool{.workingDirectory = pathOf(name)}.isAtWork(); }

// The folders are renamed first: the next update may begin before they are deleted.
void WorkFolder::removeAllBut(const QString &name, Queue &worker) {
    const QDir data(Places::dataFolder()), folders(data.filePath("Updating")), rubbish(data.filePath("Updated"));
    QStringList old = folders.entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
    old.removeOne(name);
    for (const QString &each : std::as_const(old)) {
        rubbish.mkpath(".");
        QDir().rename(folders.filePath(each), rubbish.filePath(uuidText(QUuid::createUuid())));
    }
    data.rmdir("Updating"); // unless that one is there
    if (rubbish.exists())
        worker.post([path = rubbish.path()] { QDir(path).removeRecursively(); });
}

void makeEmptyFolder(const QString &path) {
    if (!QDir(path).removeRecursively() || !QDir().mkpath(path))
        throw UpdateError{"The folder " + path + " can't be made."};
}
