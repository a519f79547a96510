/*
 * Switches the desktop between a dark and a light look. The preference is first written to two
 * GSettings schemas, then the running desktop is looked up in a table whose rows can read, apply
 * and locate its themes. For a listed desktop, an installed theme of the wanted kind is picked and
 * applied, after the current one has been saved to a file for the way back. Without a row, the
 * outcome rests on whether the preference could be written and on the desktop's name.
 */
#include "Base/Files.h"
#include "Platform/DBus.h"
#include "Platform/Files/Places.h"
#include "Platform/Programs/GLibMemory.h"
#include "Platform/Programs/LinuxDesktop.h"

#include <QDBusVariant>
#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <QSettings>
#include <QStandardPaths>

namespace {

constexpr auto mate = "org.mate.interface", cinnamon = "org.cinnamon.desktop.interface", gtkTheme = "gtk-theme";
constexpr auto gtkThemes = "themes/%1/gtk-3.0/gtk.css";
constexpr auto xfce = "org.xfce.Xfconf", xfcePath = "/org/xfce/Xfconf";
const QVariantList xfceTheme = {"xsettings", "/Net/ThemeName"};

QString read(const char *schema, const char *key) {
    const auto settings = settingsWith(schema, key);
    return settings ? takeText(g_settings_get_string(settings.get(), key)) : QString();
}

bool write(const char *schema, const char *key, const QString &value) {
    const auto settings = settingsWith(schema, key);
    const bool isSet = settings && g_settings_set_string(settings.get(), key, value.toUtf8());
    // GSettings writes in the background; this waits until the value has left the process.
    g_settings_sync();
    return isSet;
}

// The person's own file wins over the defaults of the chosen look, and the built-in name stands in
// when neither has the key. A key without a group is read from the [General] section.
QString colorScheme() {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation);
    const QSettings chosen(folder + "/kdeglobals", QSettings::IniFormat);
    const QSettings ofLook(folder + "/kdedefaults/kdeglobals", QSettings::IniFormat);
    return chosen.value("ColorScheme", ofLook.value("ColorScheme", "BreezeLight")).toString();
}

// The desktops that are dark by the name of a theme.
const struct Themes {
    const char *desktop, *file;
    QString (*current)();
    bool (*use)(const QString &theme);
} themesOfDesktops[] = {
    {"MATE", gtkThemes, [] { return read(mate, gtkTheme); },
     [](const QString &theme) { return write(mate, gtkTheme, theme); }},
    {"Cinnamon", gtkThemes, [] { return read(cinnamon, gtkTheme); },
     [](const QString &theme) { return write(cinnamon, gtkTheme, theme); }},
    {"XFCE", gtkThemes,
     [] {
         const QVariant theme =
             DBus::ask(QDBusConnection::sessionBus(), xfce, xfcePath, xfce, "GetProperty", xfceTheme);
         // The property comes wrapped in a D-Bus variant. Anything else ends as an empty text,
         // which `change` reports as a theme that isn't told.
         return theme.value<QDBusVariant>().variant().toString();
     },
     [](const QString &theme) {
         // The value must travel as a variant: a bare QString would be sent as a string and not
         // fit the method's signature.
         const QVariantList arguments = xfceTheme + QVariantList{QVariant::fromValue(QDBusVariant(theme))};
         const auto question = DBus::methodCall(xfce, xfcePath, xfce, "SetProperty", arguments);
         return DBus::call(QDBusConnection::sessionBus(), question).type() == QDBusMessage::ReplyMessage;
     }},
    {"KDE", "color-schemes/%1.colors", colorScheme,
     [](const QString &theme) { return QProcess::execute("plasma-apply-colorscheme", {theme}) == 0; }},
};

// One that is called "Darker" is light, but for the titles of its windows.
bool isDark(const QString &theme) {
    // Matches anywhere in the name: "BlackMATE" and "BreezeDark" are dark, "BreezeLight" is not.
    static const QRegularExpression dark("dark(?!er)|black", QRegularExpression::CaseInsensitiveOption);
    return theme.contains(dark);
}

bool isInstalled(const QString &file) {
    return !QStandardPaths::locate(QStandardPaths::GenericDataLocation, file).isEmpty() ||
           QFile::exists(QDir::homePath() + "/." + file);
}

// Goes back to the theme that the person had when it was last dark, or light.
QString change(const Themes &themes, bool dark) {
    // One file for each desktop, as a theme of one means nothing to another.
    const QString current = themes.current(), memory = Places::dataFolder() + "/former-theme-" + themes.desktop;
    if (current.isEmpty() || isDark(current) == dark)
        return current.isEmpty() ? "the desktop doesn't tell its theme" : QString();
    const QString former = QString::fromUtf8(contentOf(memory));
    // The order is the preference: the former theme, then a relative of the current one, then
    // common ones. From "Mint-Y", dark tries "Mint-Y-dark" and "Mint-Y-Dark", since file names may
    // differ by case; from "Mint-Y-Dark", light tries "Mint-Y".
    QStringList candidates{former};
    if (dark)
        candidates << current + "-dark" << current + "-Dark"
                   << "Adwaita-dark"
                   << "BlackMATE"
                   << "BreezeDark";
    else
        candidates << QString(current).remove("-dark", Qt::CaseInsensitive) << "Adwaita"
                   << "Menta"
                   << "BreezeLight";
    // The kind is checked for each candidate: the saved theme may be of the wrong one if the
    // person has changed themes since, and "BreezeDark" has no "-dark" to remove and stays dark.
    const auto next = std::ranges::find_if(candidates, [&](const QString &theme) {
        // A light one that was in use needn't have that file: it may be for older programs, or built in.
        return !theme.isEmpty() && isDark(theme) == dark &&
               ((!dark && theme == former) || isInstalled(QString(themes.file).arg(theme)));
    });
    if (next == candidates.end())
        return "no such theme is installed";
    // Saved before the switch, so that a failure here leaves the theme as it was.
    if (const QString error = saveFile(memory, current.toUtf8()); !error.isEmpty())
        return error;
    return themes.use(*next) ? QString() : "the theme can't be changed";
}

} // namespace

QString LinuxDesktop::setDarkAppearance(bool dark) {
    // Newer programs look here, whatever the desktop is.
    bool isSet = false;
    // `|=` doesn't stop at the first success, so both schemas are written; one success is enough.
    for (const char *schema : {"org.gnome.desktop.interface", "org.x.apps.portal"})
        isSet |= write(schema, "color-scheme", dark ? "prefer-dark" : "default");
    // May be a list with colons, or have a prefix: "X-Cinnamon" still finds the row of "Cinnamon".
    const QString desktop = qEnvironmentVariable("XDG_CURRENT_DESKTOP");
    for (const Themes &themes : themesOfDesktops)
        if (desktop.contains(themes.desktop))
            return change(themes, dark);
    const bool hasOwnSettings = desktop.startsWith("LX"); // of LXDE and LXQt, whose programs don't look there
    return isSet && !hasOwnSettings ? QString() : "this desktop has no dark appearance";
}
