/*
 * Handles the autostart entry as a file that the desktop may change as well. `status` reads the
 * desktop's switches from it, then compares it with what `add` would write now.
 */
#include "Platform/Session/LoginItem.h"

#include "Base/Files.h"
#include "Platform/Session/LauncherEntry.h"

#include <QFile>
#include <QSettings>
#include <QStandardPaths>

namespace LoginItem {
namespace {

QString path() {
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + "/autostart/velmora-desk.desktop";
}

QByteArray entry() {
    return "[Desktop Entry]\nType=Application\nName=" + QByteArray(LauncherEntry::name) + '\n' +
           LauncherEntry::execLine(argument) + "Icon=" + LauncherEntry::identifier +
           "\nX-GNOME-Autostart-enabled=true\n";
}

} // namespace

Status status() {
    if (!QFile::exists(path()))
        return Status::notRegistered;
    QSettings entryFile(path(), QSettings::IniFormat);
    entryFile.beginGroup("Desktop Entry");
    // Asked before the comparison: a switched-off entry differs from ours as well, and would pass
    // for one that is missing. A key that is absent leaves the entry on.
    const bool off =
        entryFile.value("Hidden", false).toBool() || !entryFile.value("X-GNOME-Autostart-enabled", true).toBool();
    if (off)
        return Status::requiresApproval;
    // An entry that names another program is as good as none: the program has moved.
    return contentOf(path()) == entry() ? Status::enabled : Status::notRegistered;
}

// Replaces whatever is there, even an entry that the person has switched off.
QString add() { return saveFile(path(), entry()); }

} // namespace LoginItem
