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
void WorkFolder::removeAll(Queue &worker) {
    const QString folders = Places::dataFolder() + "/Updating", rubbish = Places::dataFolder() + "/Updated";
    if (!QFile::exists(folders) && !QFile::exists(rubbish))
        return;
    QDir().mkpath(rubbish);
    QDir().rename(folders, rubbish + '/' + uuidText(QUuid::createUuid()));
    worker.post([rubbish] { QDir(rubbish).removeRecursively(); });
}

void makeEmptyFolder(const QString &path) {
    if (!QDir(path).removeRecursively() || !QDir().mkpath(path))
        throw UpdateError{"The folder " + path + " can't be made."};
}
