/*
 * Builds the desktop entry and writes it, with the icon, into the person's own data folder.
 * `execLine` is shared with other entries, so its quoting has to hold for any path and argument.
 */
#include "Platform/Session/LauncherEntry.h"

#include "Base/Files.h"
#include "Platform/Session/SingleInstance.h"

#include <QCoreApplication>
#include <QStandardPaths>

namespace LauncherEntry {
namespace {

// The desktop reads all entries anew whenever one is written.
QString update(const QString &path, const QByteArray &content) {
    return contentOf(path) == content ? QString() : saveFile(path, content);
}

QByteArray entry() {
    return "[Desktop Entry]\nType=Application\nName=" + QByteArray(name) + "\nComment=The companion of the Velmora\n" +
           execLine() + "Icon=" + identifier +
           "\nCategories=Utility;\nStartupWMClass=Velmora_Desk\nSingleMainWindow=true\nActions=quit;\n"
           "\n[Desktop Action quit]\nName=Quit\n" +
           execLine(SingleInstance::quitArgument);
}

} // namespace

QString add() {
    const QString shared = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QString error = update(shared + "/icons/hicolor/scalable/apps/" + identifier + ".svg", contentOf(icon));
    // The entry comes last, and is not written if its icon could not be.
    return error.isEmpty() ? update(shared + "/applications/" + identifier + ".desktop", entry()) : error;
}

QByteArray execLine(const QByteArray &argument) {
    QString program = QCoreApplication::applicationFilePath();
    // Quoted twice, for the string and for the command in it: "a$b" becomes "a\\$b". Backslashes
    // go first, or those added by the later steps would be doubled, too. A single "%" would start
    // a field code.
    program.replace('\\', "\\\\\\\\")
        .replace('"', "\\\\\"")
        .replace('`', "\\\\`")
        .replace('$', "\\\\$")
        .replace('%', "%%");
    return QByteArray("Exec=\"" + program.toUtf8() + "\" " + argument).trimmed() + '\n';
}

} // namespace LauncherEntry
