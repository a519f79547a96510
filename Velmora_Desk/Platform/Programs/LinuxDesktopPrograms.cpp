#include "Platform/DBus.h"
#include "Platform/Programs/LaunchContext.h"
#include "Platform/Programs/LinuxDesktop.h"
#include "Platform/Programs/ProcessGroup.h"
#include "Platform/Windows/Compositor.h"
#include "Platform/Windows/RunningApplications.h"

#include <unistd.h>

namespace {

using Entry = FromGLib<GDesktopAppInfo>;

QString textOf(GError *error) {
    if (!error)
        return {};
    const QString text = QString::fromUtf8(error->message);
    g_error_free(error);
    return text;
}

Launch launchEntry(const Entry &entry, const QUrl &address = {}) {
    leaveOverview();
    Launch launch;
    QByteArray text = address.toEncoded();
    GList addresses{text.data(), nullptr, nullptr};
    // Only in a session of its own can all that it starts be told from other programs. It doesn't end with ours,
    // either.
    const auto beginSession = [](gpointer) { setsid(); };
    const auto keepGroup = [](GDesktopAppInfo *, GPid process, gpointer launch) {
        static_cast<Launch *>(launch)->processGroup = process;
    };
    GError *error = nullptr;
    g_desktop_app_info_launch_uris_as_manager(entry.get(), text.isEmpty() ? nullptr : &addresses, launchContext().get(),
                                              G_SPAWN_SEARCH_PATH, beginSession, nullptr, keepGroup, &launch, &error);
    launch.error = textOf(error);
    return launch;
}

// Launches the first of these that is installed and belongs to this desktop.
QString launchFirst(std::initializer_list<const char *> identifiers) {
    for (const char *identifier : identifiers) {
        const Entry entry(g_desktop_app_info_new(QByteArray(identifier).append(".desktop")));
        if (entry && g_desktop_app_info_get_show_in(entry.get(), nullptr))
            return launchEntry(entry).error;
    }
    return "no such program is installed";
}

// A Wayland program that is started again can't bring its window forward in KWin, but KWin does so for whoever searches
// the windows. It searches their titles, too: only the icon tells whether a window is the application's.
bool activateInKWin(const InstalledApplication &application) {
    const auto ask = [](const QString &method, const QVariantList &arguments) {
        return DBus::ask(QDBusConnection::sessionBus(), "org.kde.KWin", "/WindowsRunner", "org.kde.krunner1", method,
                         arguments);
    };
    const auto windows = ask("Match", {application.identifier}).value<QDBusArgument>();
    if (windows.currentSignature() != "a(sssida{sv})")
        return false;
    QString found;
    for (windows.beginArray(); !windows.atEnd(); windows.endStructure()) {
        QString window, title, iconName;
        windows.beginStructure();
        windows >> window >> title >> iconName;
        if (found.isEmpty() && iconName == application.iconName)
            found = window;
    }
    windows.endArray(); // also when it was found: what is begun and not ended is never freed
    if (!found.isEmpty())
        ask("Run", {found, QString()});
    return !found.isEmpty();
}

} // namespace

bool Launch::hasStarted(qint64 processId) const {
    return processGroup > 0 && processId > 0 && getpgid(pid_t(processId)) == processGroup;
}

bool Launch::hasHandedOver() const { return processGroup > 0 && processesIn(processGroup).isEmpty(); }

Clock::Duration Launch::processorTime() const {
    Clock::Duration time{};
    for (const qint64 process : processesIn(processGroup))
        time += RunningApplication{.processId = process}.processorTime().value_or(Clock::Duration());
    return time;
}

Launch LinuxDesktop::launch(const InstalledApplication &application, const QUrl &address) {
    if (address.isEmpty() && isWaylandSession() && isKWin() && activateInKWin(application))
        return {};
    const Entry entry(g_desktop_app_info_new_from_filename(QFile::encodeName(application.path)));
    return entry ? launchEntry(entry, address) : Launch{.error = "its desktop entry can't be used"};
}

// Who wants something opened hears of it when nothing comes.
QString LinuxDesktop::told(const QString &error) {
    if (!error.isEmpty())
        openFailures.notify();
    return error;
}

QString LinuxDesktop::open(const QUrl &url) {
    const auto application = counterpartOf(url.isLocalFile() ? "finder" : "safari", installedApplications());
    return told(application ? launch(*application, url).error : "no program opens it");
}

QString LinuxDesktop::openSystemSettings() {
    return told(launchFirst({"org.gnome.Settings", "gnome-control-center", "systemsettings", "cinnamon-settings",
                             "xfce-settings-manager", "matecc", "lxqt-config"}));
}

QString LinuxDesktop::openBluetoothSettings() {
    return told(
        launchFirst({"gnome-bluetooth-panel", "kcm_bluetooth", "cinnamon-settings-bluetooth", "blueman-manager"}));
}

QString LinuxDesktop::openNetworkSettings() {
    const QString error = launchFirst(
        {"gnome-network-panel", "kcm_networkmanagement", "cinnamon-settings-network", "nm-connection-editor"});
    return error.isEmpty() ? error : openSystemSettings();
}

QString LinuxDesktop::openTaskManager() {
    return told(launchFirst({"gnome-system-monitor", "org.gnome.SystemMonitor", "org.kde.plasma-systemmonitor",
                             "xfce4-taskmanager", "mate-system-monitor", "lxtask", "qps"}));
}
