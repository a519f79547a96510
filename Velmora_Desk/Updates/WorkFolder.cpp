#include "Updates/WorkFolder.h"

#include "Base/Text.h"
#include "Platform/Files/Places.h"
#include "Updates/UpdateRun.h"

#include <QDir>

WorkFolder::WorkFolder(const QString &name, bool stillNeeded) : path(pathOf(name)) {
    if (!stillNeeded || !QFile::exists(path))
        makeEmptyFolder(path);
}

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
