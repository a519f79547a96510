#include "ViewModels/Applications/ApplicationShortcuts.h"

#include "Models/Resource.h"

#include <QHash>

namespace {

constexpr qsizetype defaultCount = 6;

const QHash<QString, QString> shortcutFiles = {
    {"illustrator", "illustrator_shortcut"},
    {"photoshop", "photoshop_shortcut"},
    {"microsoft word", "word_shortcut"},
    {"microsoft powerpoint", "powerpoint_shortcut"},
    {"adobe premiere pro", "premierpro_shortcut"},
    {"google chrome", "browser_shortcut"},
    {"safari", "browser_shortcut"},
    {"opera", "browser_shortcut"},
};

} // namespace

QList<ShortcutData> loadShortcut(const QString &applicationName) {
    const QString file = shortcutFiles.value(applicationName.toLower());
    if (file.isEmpty()) {
        logLine("❌ No shortcut file available for ", applicationName);
        return {};
    }
    const auto list = loadResourceJSON<ShortcutDataModel>(file);
    if (!list) {
        logLine("❌ Failed to load shortcuts for ", file);
        return {};
    }
    logLine("######----loadShortcut-----", list->shortcuts.size(), " for ", file);
    return list->shortcuts;
}

QList<ShortcutType> defaultShortcuts(const ApplicationData &application) {
    return application.shortCuts.mid(0, defaultCount);
}

QList<ShortcutType> referencesTo(const QList<ShortcutData> &shortcuts) {
    QList<ShortcutType> references;
    for (const ShortcutData &shortcut : shortcuts)
        references += {shortcut.id, shortcut.type};
    return references;
}

QList<ShortcutData> resolve(const QList<ShortcutType> &references, const QList<ShortcutData> &known) {
    QList<ShortcutData> shortcuts;
    for (const ShortcutType &reference : references)
        if (const qsizetype index = known.indexOf(ShortcutData{.id = reference.id, .type = reference.type}); index >= 0)
            shortcuts += known[index];
    return shortcuts;
}
