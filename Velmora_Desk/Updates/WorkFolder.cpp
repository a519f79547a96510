#include "Updates/WorkFolder.h"

#include "Platform/Files/Places.h"
#include "Updates/UpdateRun.h"

#include <QDir>

WorkFolder::WorkFolder(const QString &name) : path(Places::dataFolder() + '/' + name) { makeEmptyFolder(path); }

WorkFolder::~WorkFolder() { QDir(path).removeRecursively(); }

void makeEmptyFolder(const QString &path) {
    if (!QDir(path).removeRecursively() || !QDir().mkpath(path))
        throw UpdateError{"The folder " + path + " can't be made."};
}
