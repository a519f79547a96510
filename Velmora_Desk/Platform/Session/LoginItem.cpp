#include "Platform/Session/LoginItem.h"

#include <QCoreApplication>
#include <QDir>
#include <QSaveFile>
#include <QSettings>
#include <QStandardPaths>

namespace LoginItem {
namespace {

QString path() {
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/autostart/velmora-desk.desktop";
}

QByteArray entry() {
    QString program = QCoreApplication::applicationFilePath();
    program.replace('\\', "\\\\\\\\")
        .replace('"', "\\\\\"")
        .replace('`', "\\\\`")
        .replace('$', "\\\\$")
        .replace('%', "%%");
    return "[Desktop Entry]\nType=Application\nName=Velmora Desk\nExec=\"" + program.toUtf8() + "\" " + argument +
           "\nX-GNOME-Autostart-enabled=true\n";
}

} // namespace

Status status() {
    if (!QFile::exists(path()))
        return Status::notRegistered;
    QSettings entryFile(path(), QSettings::IniFormat);
    entryFile.beginGroup("Desktop Entry");
    const bool off =
        entryFile.value("Hidden", false).toBool() || !entryFile.value("X-GNOME-Autostart-enabled", true).toBool();
    if (off)
        return Status::requiresApproval;
    QFile file(path());
    // An entry that names another program is as good as none: the program has moved.
    return file.open(QFile::ReadOnly) && file.readAll() == entry() ? Status::enabled : Status::notRegistered;
}

QString add() {
    QDir().mkpath(QFileInfo(path()).path());
    QSaveFile file(path());
    if (file.open(QFile::WriteOnly) && file.write(entry()) > 0 && file.commit())
        return {};
    return file.errorString();
}

} // namespace LoginItem
