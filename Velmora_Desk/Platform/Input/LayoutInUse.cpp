#include "Platform/Input/LayoutInUse.h"

#include "Base/Files.h"
#include "Platform/DBus.h"
#include "Platform/Programs/GLibMemory.h"
#include "Platform/Windows/Compositor.h"

#include <QDir>
#include <QStandardPaths>

namespace {

// So many of the person's layouts are in one of GNOME's keymaps. Who has more also changes keymaps.
constexpr int layoutsInKeymap = 3;

// The layout that an input method for Korean and the like asks for. None where it takes whatever is in use.
QString layoutOfMethod(const char *method) {
    for (const QString &folder : QStandardPaths::locateAll(QStandardPaths::GenericDataLocation, "ibus/component",
                                                           QStandardPaths::LocateDirectory)) {
        for (const QFileInfo &file : QDir(folder).entryInfoList({"*.xml"})) {
            const QByteArray engines = contentOf(file.filePath()); // often a thousand of them
            const qsizetype begin = engines.indexOf(QByteArray("<name>" + QByteArray(method) + "</name>"));
            if (begin < 0)
                continue;
            const QString entry = QString::fromUtf8(engines.mid(begin, engines.indexOf("</engine>", begin) - begin));
            const QString layout = entry.section("<layout>", 1, 1).section("</layout>", 0, 0);
            return layout == "default" ? QString() : layout;
        }
    }
    return {};
}

// GNOME keeps layouts among its sources of input, beside those methods, and each only once.
QStringList layoutsIn(GSettings &settings, const char *key) {
    QStringList layouts;
    GVariant *sources = g_settings_get_value(&settings, key);
    for (gsize index = 0; index < g_variant_n_children(sources); ++index) {
        const char *kind = nullptr, *name = nullptr;
        g_variant_get_child(sources, index, "(&s&s)", &kind, &name);
        const QString layout = qstrcmp(kind, "xkb") == 0 ? name : layoutOfMethod(name);
        if (!layout.isEmpty() && !layouts.contains(layout))
            layouts += layout;
    }
    g_variant_unref(sources);
    return layouts;
}

std::optional<xkb_layout_index_t> layoutOfGnome() {
    const auto settings = settingsWith("org.gnome.desktop.input-sources", "mru-sources");
    if (!settings)
        return std::nullopt;
    const QStringList layouts = layoutsIn(*settings, "sources");
    for (const QString &used : layoutsIn(*settings, "mru-sources")) { // the last one first, also those of before
        if (const qsizetype number = layouts.indexOf(used); number >= 0)
            return number % layoutsInKeymap;
    }
    return 0;
}

} // namespace

std::optional<xkb_layout_index_t> layoutInUse() {
    if (!isKWin())
        return layoutOfGnome();
    const QVariant number = DBus::ask(QDBusConnection::sessionBus(), "org.kde.keyboard", "/Layouts",
                                      "org.kde.KeyboardLayouts", "getLayout");
    return number.isValid() ? std::optional(number.toUInt()) : std::nullopt;
}
