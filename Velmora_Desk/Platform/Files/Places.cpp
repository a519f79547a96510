#include "Platform/Files/Places.h"

#include "Platform/Files/Bundle.h"

#include <QDir>
#include <QStandardPaths>

namespace Places {
namespace {

QString folder(const QString &path) {
    if (!QFileInfo::exists(path)) // it is asked for again and again
        QDir().mkpath(path);
    return path;
}

// The program's own folder among those of a kind. Nobody but its owner can look into it.
QString ownFolder(QStandardPaths::StandardLocation kind) {
    const QString path = QStandardPaths::writableLocation(kind) + "/Velmora_Desk";
    thread_local QString known;
    if (path != known || !QFileInfo::exists(path)) {
        QDir().mkpath(path);
        QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        known = path;
    }
    return path;
}

} // namespace

QString dataFolder() { return ownFolder(QStandardPaths::GenericDataLocation); }
QString imageFolder() { return folder(dataFolder() + "/qb_files"); }
QString settingsFile() { return ownFolder(QStandardPaths::GenericConfigLocation) + "/settings.json"; }

QString installedFile(const QString &name) {
    if (const QString bundle = Bundle::running(); !bundle.isEmpty() && QFile::exists(bundle + "/Resources/" + name))
        return bundle + "/Resources/" + name;
    return QStandardPaths::locate(QStandardPaths::GenericDataLocation, "Velmora_Desk/" + name);
}

} // namespace Places
