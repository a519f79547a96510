#include "Models/RapidTasks.h"

#include <QHash>

QString normalizeRapidActionSection(const QString &type) {
    static const QHash<QString, QLatin1StringView> sections = {
        {"SYSTEMACTION", RapidSection::systemActions},
        {"SYSTEMACTIONS", RapidSection::systemActions},
        {"SYSTEM_ACTION", RapidSection::systemActions},
        {"SYSTEM_ACTIONS", RapidSection::systemActions},
        {"SYSTEMSECTION", RapidSection::systemActions},
        {"SYSTEMACTIONSECTION", RapidSection::systemActions},
        {"APPLICATION", RapidSection::applications},
        {"APPLICATIONS", RapidSection::applications},
        {"APPLICATIONSECTION", RapidSection::applications},
        {"APPSECTION", RapidSection::applications},
        {"MACRO", RapidSection::macros},
        {"MACROS", RapidSection::macros},
        {"MACROSECTION", RapidSection::macros},
        {"MACROSSECTION", RapidSection::macros},
        {"KEYSTROKE", RapidSection::macros},
        {"KEYSTROKES", RapidSection::macros},
        {"TEXT", RapidSection::texts},
        {"TEXTSECTION", RapidSection::texts},
        {"URL", RapidSection::texts},
        {"URLSECTION", RapidSection::texts},
        {"DELAY", RapidSection::delays},
        {"DELAYSECTION", RapidSection::delays},
    };
    const auto section = sections.constFind(type.toUpper().remove(u' '));
    return section == sections.constEnd() ? type : QString(*section);
}
