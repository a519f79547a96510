#include "Platform/Programs/InstalledApplications.h"

#include "Platform/Session/LauncherEntry.h"

#include <QDirIterator>
#include <QHash>
#include <QLocale>
#include <QProcess>
#include <QSet>
#include <QStandardPaths>

#include <gio/gio.h>

namespace {

// The keys of the entry's main group.
QHash<QString, QString> readEntry(const QString &path) {
    QHash<QString, QString> values;
    QFile file(path);
    file.open(QFile::ReadOnly);
    bool isMainGroup = false;
    while (!file.atEnd()) {
        const QString line = QString::fromUtf8(file.readLine()).trimmed();
        if (line.startsWith('['))
            isMainGroup = line == "[Desktop Entry]";
        else if (const qsizetype equals = line.indexOf('='); isMainGroup && equals > 0 && !line.startsWith('#'))
            values.insert(line.first(equals).trimmed(), line.sliced(equals + 1).trimmed());
    }
    return values;
}

QString localized(const QHash<QString, QString> &values, const QString &key) {
    const QString locale = QLocale().name(); // such as "de_AT"
    for (const QString &language : {locale, locale.section('_', 0, 0)})
        if (const auto value = values.constFind(key + '[' + language + ']'); value != values.constEnd())
            return *value;
    return values.value(key);
}

// The program of a command line such as "env LANG=C /usr/bin/editor %U". None where it only runs something else, as a
// browser does for a web application: its windows are not those of the entry.
QString programOf(const QString &commandLine) {
    QStringList words = QProcess::splitCommand(commandLine);
    while (!words.isEmpty() && (QFileInfo(words.first()).fileName() == "env" || words.first().contains('=')))
        words.removeFirst();
    const auto isSubject = [](const QString &word) {
        return word.startsWith("--app") || !(word.startsWith('%') || word.startsWith('-'));
    };
    return words.isEmpty() || std::any_of(words.begin() + 1, words.end(), isSubject)
               ? QString()
               : QFileInfo(words.first()).fileName();
}

} // namespace

QList<InstalledApplication> installedApplications() {
    QList<InstalledApplication> applications;
    QSet<QString> seen{LauncherEntry::identifier}; // this program is none of them
    for (const QString &folder : QStandardPaths::standardLocations(QStandardPaths::ApplicationsLocation)) {
        QDirIterator entries(folder, {"*.desktop"}, QDir::Files, QDirIterator::Subdirectories);
        while (entries.hasNext()) {
            const QString path = entries.next();
            const QString identifier = entries.fileInfo().completeBaseName();
            if (seen.contains(identifier))
                continue;
            seen += identifier;
            const auto values = readEntry(path);
            const auto is = [&](const char *key) { return values.value(key) == "true"; };
            if (values.value("Type") == "Application" && !is("Hidden"))
                applications += {.path = path,
                                 .identifier = identifier,
                                 .name = localized(values, "Name"),
                                 .iconName = localized(values, "Icon"),
                                 .windowClass = values.value("StartupWMClass"),
                                 .command = programOf(values.value("Exec")),
                                 .categories = values.value("Categories").split(';', Qt::SkipEmptyParts),
                                 .isInMenus = !is("NoDisplay")};
        }
    }
    return applications;
}

std::optional<InstalledApplication> applicationOfClass(const QString &windowClass,
                                                       const QList<InstalledApplication> &installed) {
    std::optional<InstalledApplication> best;
    qsizetype bestRank = std::numeric_limits<qsizetype>::max();
    for (const InstalledApplication &application : installed) {
        const QStringList names = {application.windowClass.toLower(), application.identifier.toLower(),
                                   application.command.toLower(), application.identifier.section('.', -1).toLower()};
        const qsizetype match = windowClass.isEmpty() ? -1 : names.indexOf(windowClass.toLower());
        if (const qsizetype rank = 2 * match + !application.isInMenus; match >= 0 && rank < bestRank) {
            best = application;
            bestRank = rank;
        }
    }
    return best;
}

std::optional<InstalledApplication> counterpartOf(const QString &macApplication,
                                                  const QList<InstalledApplication> &installed) {
    static const QHash<QString, const char *> opens = {{"safari", "x-scheme-handler/https"},
                                                       {"mail", "x-scheme-handler/mailto"},
                                                       {"calendar", "text/calendar"},
                                                       {"textedit", "text/plain"},
                                                       {"notes", "text/plain"},
                                                       {"photos", "image/jpeg"},
                                                       {"preview", "application/pdf"},
                                                       {"music", "audio/mpeg"},
                                                       {"finder", "inode/directory"}};
    const char *const type = opens.value(macApplication);
    GAppInfo *const chosen = type ? g_app_info_get_default_for_type(type, false) : nullptr;
    if (!chosen)
        return std::nullopt;
    const QString entry = QString::fromUtf8(g_app_info_get_id(chosen));
    g_object_unref(chosen);
    const auto found = std::find_if(installed.begin(), installed.end(), [&](const InstalledApplication &application) {
        return application.identifier + ".desktop" == entry;
    });
    return found == installed.end() ? std::nullopt : std::optional(*found);
}

bool canReadInstalledApplications() {
    const QStringList folders = QStandardPaths::standardLocations(QStandardPaths::ApplicationsLocation);
    return std::all_of(folders.begin(), folders.end(), [](const QString &folder) {
        const QFileInfo info(folder);
        return !info.exists() || (info.isDir() && info.isReadable() && info.isExecutable());
    });
}
