#include "Platform/Session/LauncherEntry.h"

#include "Platform/Session/SingleInstance.h"

#include <QCoreApplication>
#include <QDir>
#include <QSaveFile>
#include <QStandardPaths>

namespace LauncherEntry {
namespace {

QByteArray contentOf(const QString &path) {
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

// The desktop reads all entries anew whenever one is written.
QString update(const QString &path, const QByteArray &content) {
    return contentOf(path) == content ? QString() : write(path, content);
}

QByteArray entry() {
    return "[Desktop Entry]\nType=Application\nName=Velmora Desk\nComment=The companion of the Velmora\n" + execLine() +
           "Icon=" + identifier +
           "\nCategories=Utility;\nStartupWMClass=Velmora_Desk\nSingleMainWindow=true\nActions=quit;\n"
           "\n[Desktop Action quit]\nName=Quit\n" +
           execLine(SingleInstance::quitArgument);
}

} // namespace

QString add() {
    const QString shared = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    const QString error = update(shared + "/icons/hicolor/scalable/apps/" + identifier + ".svg", contentOf(icon));
    return error.isEmpty() ? update(shared + "/applications/" + identifier + ".desktop", entry()) : error;
}

QByteArray execLine(const QByteArray &argument) {
    QString program = QCoreApplication::applicationFilePath();
    program.replace('\\', "\\\\\\\\")
        .replace('"', "\\\\\"")
        .replace('`', "\\\\`")
        .replace('$', "\\\\$")
        .replace('%', "%%");
    return QByteArray("Exec=\"" + program.toUtf8() + "\" " + argument).trimmed() + '\n';
}

QString write(const QString &path, const QByteArray &content) {
    QDir().mkpath(QFileInfo(path).path());
    QSaveFile file(path);
    if (file.open(QFile::WriteOnly) && file.write(content) > 0 && file.commit())
        return {};
    return file.errorString();
}

} // namespace LauncherEntry
