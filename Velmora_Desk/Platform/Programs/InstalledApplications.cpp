#include "Platform/Programs/InstalledApplications.h"

#include "Base/Files.h"
#include "Platform/Programs/GLibMemory.h"
#include "Platform/Session/LauncherEntry.h"

#include <QDirIterator>
#include <QHash>
#include <QProcess>
#include <QSet>
#include <QStandardPaths>

namespace {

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

// The icon's name in the icon theme, without the ending that some entries add; or its file.
QString iconOf(GAppInfo *info) {
    GIcon *const icon = g_app_info_get_icon(info);
    if (G_IS_THEMED_ICON(icon))
        return QString::fromUtf8(g_themed_icon_get_names(G_THEMED_ICON(icon))[0]);
    return icon ? takeText(g_icon_to_string(icon)) : QString();
}

// Cinnamon's menu also has what is made for GNOME only, but for its settings.
bool isInCinnamonsMenu(GDesktopAppInfo *entry, const QStringList &onlyShowIn) {
    return qEnvironmentVariable("XDG_CURRENT_DESKTOP").contains("Cinnamon") && onlyShowIn.contains("GNOME") &&
           !g_desktop_app_info_get_nodisplay(entry) &&
           qstrcmp(g_app_info_get_executable(G_APP_INFO(entry)), "gnome-control-center") != 0;
}

// What the person hasn't chosen GLib takes from a list that a tool of its own has made. KDE needs none: it asks the
// entries, and takes the one that calls itself the best.
std::optional<InstalledApplication> favouriteFor(const char *type, const QList<InstalledApplication> &installed) {
    std::optional<InstalledApplication> best;
    int highest = -1;
    for (const InstalledApplication &application : installed) {
        const FromGLib<GDesktopAppInfo> entry(
            g_desktop_app_info_new_from_filename(QFile::encodeName(application.path)));
        const char **const types = entry ? g_app_info_get_supported_types(G_APP_INFO(entry.get())) : nullptr;
        if (!application.isInMenus || !types || !g_strv_contains(types, type))
            continue;
        const int preference = takeText(g_desktop_app_info_get_string(entry.get(), "InitialPreference")).toInt();
        if (preference > highest) {
            best = application;
            highest = preference;
        }
    }
    return best;
}

} // namespace

QList<InstalledApplication> installedApplications() {
    QList<InstalledApplication> applications;
    QSet<QString> seen{LauncherEntry::identifier}; // this program isn't listed
    for (const QString &folder : QStandardPaths::standardLocations(QStandardPaths::ApplicationsLocation)) {
        QStringList paths;
        for (QDirIterator entries(folder, {"*.desktop"}, QDir::Files, QDirIterator::Subdirectories); entries.hasNext();)
            paths += entries.next();
        paths.sort();
        for (const QString &path : std::as_const(paths)) {
            const QString identifier = entryIdentifier(path);
            if (seen.contains(identifier))
                continue;
            seen += identifier;
            if (const auto application = readDesktopEntry(path))
                applications += *application;
        }
    }
    return applications;
}

std::optional<InstalledApplication> readDesktopEntry(const QString &path) {
    const FromGLib<GKeyFile> file(g_key_file_new());
    if (!g_key_file_load_from_file(file.get(), QFile::encodeName(path), G_KEY_FILE_KEEP_TRANSLATIONS, nullptr))
        return std::nullopt;
    const FromGLib<GDesktopAppInfo> entry(g_desktop_app_info_new_from_keyfile(file.get()));
    const auto text = [&file](const QByteArray &key) {
        return takeText(g_key_file_get_string(file.get(), G_KEY_FILE_DESKTOP_GROUP, key, nullptr));
    };
    const auto list = [&text](const QByteArray &key) { return text(key).split(';', Qt::SkipEmptyParts); };
    const QString name = text(G_KEY_FILE_DESKTOP_KEY_NAME);
    if (!entry || g_desktop_app_info_get_is_hidden(entry.get()) || name.isEmpty())
        return std::nullopt;

    GAppInfo *const info = G_APP_INFO(entry.get());
    InstalledApplication application{
        .path = path,
        .identifier = entryIdentifier(path),
        .name = QString::fromUtf8(g_app_info_get_name(info)),
        .names = {name},
        .iconName = iconOf(info),
        .windowClass = text(G_KEY_FILE_DESKTOP_KEY_STARTUP_WM_CLASS),
        .command = programOf(text(G_KEY_FILE_DESKTOP_KEY_EXEC)),
        .categories = list(G_KEY_FILE_DESKTOP_KEY_CATEGORIES),
        .isInMenus =
            g_app_info_should_show(info) || isInCinnamonsMenu(entry.get(), list(G_KEY_FILE_DESKTOP_KEY_ONLY_SHOW_IN)),
        .runsInTerminal = bool(g_desktop_app_info_get_boolean(entry.get(), G_KEY_FILE_DESKTOP_KEY_TERMINAL)),
        .takesAddresses = bool(g_app_info_supports_uris(info))};
    const FromGLib<gchar *> keys(g_key_file_get_keys(file.get(), G_KEY_FILE_DESKTOP_GROUP, nullptr, nullptr));
    for (gchar **key = keys.get(); *key; ++key)
        if (g_str_has_prefix(*key, "Name["))
            application.names += text(*key);
    return application;
}

// The names of subfolders are part of it.
QString entryIdentifier(const QString &path) {
    static const QRegularExpression end("\\.desktop$");
    return path.section("/applications/", -1).remove(end).replace(u'/', u'-');
}

std::optional<InstalledApplication> applicationOfClass(const QString &windowClass,
                                                       const QList<InstalledApplication> &installed) {
    // The windows of a script have its file's name, such as "cinnamon-settings.py", and not all entries say so.
    static const QRegularExpression ending("\\.py$");
    const auto withoutEnding = [](const QString &name) { return name.toLower().remove(ending); };
    const QString wanted = withoutEnding(windowClass);
    std::optional<InstalledApplication> best;
    qsizetype bestRank = std::numeric_limits<qsizetype>::max();
    for (const InstalledApplication &application : installed) {
        // A hidden entry may claim the windows of a program in the menus: it counts only where none of those fits. The
        // command comes last: the entry for a program's settings often has the same command.
        const QStringList names = {withoutEnding(application.windowClass), application.identifier.toLower(),
                                   application.identifier.section('.', -1).toLower(), application.command.toLower()};
        const qsizetype match = wanted.isEmpty() ? -1 : names.indexOf(wanted);
        const qsizetype rank = application.isInMenus ? match : match + names.size();
        if (match >= 0 && rank < bestRank) {
            best = application;
            bestRank = rank;
        }
    }
    // Each panel of Cinnamon's settings has a class of its own, such as "cinnamon-settings sound".
    const QString program = windowClass.section(' ', 0, 0);
    return best || program == windowClass ? best : applicationOfClass(program, installed);
}

std::optional<InstalledApplication> applicationOfJavaProgram(qint64 processId,
                                                             const QList<InstalledApplication> &installed) {
    const QByteArrayList arguments = contentOf(QString("/proc/%1/cmdline").arg(processId)).split('\0');
    if (QFileInfo(QFile::decodeName(arguments.first())).fileName() != "java")
        return std::nullopt;
    // What people know it by is the name of an archive, or of its folder: "/usr/share/freeplane/framework.jar".
    for (const QByteArray &path : arguments.join(':').split(':')) {
        const QFileInfo archive(QFile::decodeName(path));
        if (archive.suffix() != "jar")
            continue;
        for (const QString &name : {archive.completeBaseName(), archive.path().section('/', -1)}) {
            if (const auto application = applicationOfClass(name, installed))
                return application;
        }
    }
    return std::nullopt;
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
    const FromGLib<GAppInfo> chosen(type ? g_app_info_get_default_for_type(type, false) : nullptr);
    const QString entry = chosen ? QString::fromUtf8(g_app_info_get_id(chosen.get())) : QString();
    const auto found = std::find_if(installed.begin(), installed.end(), [&](const InstalledApplication &application) {
        return application.identifier + ".desktop" == entry;
    });
    if (found != installed.end())
        return *found;
    return type ? favouriteFor(type, installed) : std::nullopt;
}

bool canReadInstalledApplications() {
    const QStringList folders = QStandardPaths::standardLocations(QStandardPaths::ApplicationsLocation);
    return std::all_of(folders.begin(), folders.end(), [](const QString &folder) {
        const QFileInfo info(folder);
        return !info.exists() || (info.isDir() && info.isReadable() && info.isExecutable());
    });
}
