#include "Platform/Files/Places.h"

#include <QDir>
#include <QStandardPaths>

namespace Places {
namespace {

QString folder(const QString &path) {
    QDir().mkpath(path);
    return path;
}

} // namespace

QString dataFolder() { return folder(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation)); }
QString imageFolder() { return folder(dataFolder() + "/qb_files"); }

QString installedFile(const QString &name) {
    return QStandardPaths::locate(QStandardPaths::GenericDataLocation, "Velmora_Desk/" + name);
}

} // namespace Places
