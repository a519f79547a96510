#include "ViewModels/Applications/ApplicationViewModel.h"

#include "Hub/DeviceImages.h"
#include "Models/Resource.h"
#include "Persistence/Tables.h"
#include "Platform/Files/Places.h"
#include "ViewModels/Applications/ApplicationShortcuts.h"
#include "ViewModels/Personalize/PersonalizeViewModel.h"
#include "ViewModels/ScreenServices.h"

#include <QFile>

namespace {

std::optional<ApplicationDB> rowOf(qint64 appId, const std::optional<ApplicationDBModel> &rows) {
    if (!rows)
        return std::nullopt;
    const auto row = std::ranges::find(rows->applications, appId, &ApplicationDB::applicationId);
    return row == rows->applications.end() ? std::nullopt : std::optional(*row);
}

void removeIconFiles(qint64 userId, qint64 appId) {
    for (const QString &name : {appIconFileName(userId, appId), sentAppIconName(userId, appId)}) {
        QFile file(Places::imageFolder() + u'/' + name);
        if (!file.exists())
            continue;
        if (file.remove())
            logLine("#####----deleteApplication----🗑️ Deleted file: ", name);
        else
            logLine("#####----deleteApplication----❌ Error deleting icon file: ", file.errorString());
    }
}

} // namespace

ApplicationViewModel::ApplicationViewModel(Needs needs)
    : toast(needs.services.clock, needs.services.main), needs(needs),
      applications(
          loadResourceJSON<ApplicationDataModel>("applicationData").value_or(ApplicationDataModel()).applications) {}

qint64 ApplicationViewModel::userId() const { return needs.services.constants.currentUserId().value_or(0); }

void ApplicationViewModel::load() {
    if (const auto rows = needs.services.tables.applications.fetchApplications(userId())) {
        userApplicationDB = rows;
        if (selected && !rowOf(selected->id, rows)) { // the device has deleted it
            selected.reset();
            offered = chosen = macros = {};
        }
        if (selected)
            read(*selected, rows);
    }
    Q_EMIT changed();
}

void ApplicationViewModel::synchronize() {
    tellOfMacros();
    needs.services.settingsPush.changed("ApplicationData", 0);
    needs.services.applications.refresh([&lookup = needs.lookup] { lookup.syncAvailability(false); });
}

QList<qint64> ApplicationViewModel::applicationIds() const {
    QList<qint64> ids;
    for (const ApplicationDB &row : userApplicationDB ? userApplicationDB->applications : QList<ApplicationDB>())
        if (!ids.contains(row.applicationId))
            ids += row.applicationId;
    return ids;
}

bool ApplicationViewModel::isApplicationAvailable(qint64 appId) const {
    return needs.lookup.isAppInstalled(appId, userApplicationDB);
}

bool ApplicationViewModel::selectApplication(qint64 appId) {
    const ApplicationData application = applicationForId(appId);
    if (!storeMissingRow(application) ||
        !read(application, needs.services.tables.applications.fetchApplications(userId()))) {
        logLine("#####----selectApplication----❌ Failed to read application ", appId);
        return false;
    }
    Q_EMIT changed();
    tellOfApplications();
    tellOfMacros();
    return true;
}

// Also of an application that has been uninstalled: the person must be able to delete it.
ApplicationData ApplicationViewModel::applicationForId(qint64 appId) const {
    const auto known = std::ranges::find(applications, appId, &ApplicationData::id);
    return known != applications.end() ? *known : ApplicationData{appId, needs.lookup.applicationName(appId)};
}

// Gives the user the application with its default shortcuts, if they don't have it. False when that has failed.
bool ApplicationViewModel::storeMissingRow(const ApplicationData &application) {
    Tables &tables = needs.services.tables;
    return tables.db.transaction([&] {
        const auto rows = tables.applications.fetchApplications(userId());
        return rows &&
               (rowOf(application.id, rows) ||
                tables.applications.upsertApplication(
                    {.isAvailable = isApplicationAvailable(application.id),
                     .applicationId = application.id,
                     .shortCuts = referencesTo(resolve(defaultShortcuts(application), loadShortcut(application.name)))},
                    userId()));
    });
}

// Reads everything about the application, or changes nothing when a part can't be read.
bool ApplicationViewModel::read(const ApplicationData &application, const std::optional<ApplicationDBModel> &rows) {
    Tables &tables = needs.services.tables;
    const auto allMacros = tables.macros.fetchAllMacros();
    const auto links = tables.macros.fetchAppMacros(application.id, userId());
    const Found<bool> isEnabled = tables.shortcutEnable.fetchIsEnabled(userId(), application.id);
    const auto row = rowOf(application.id, rows);
    if (!row || allMacros.failed() || links.failed() || isEnabled.failed())
        return false;

    if (!selected || selected->id != application.id)
        offered = loadShortcut(application.name);
    selected = application;
    userApplicationDB = rows;
    chosen = resolve(row->shortCuts, offered + allMacros);
    macros = allMacros;
    macros.removeIf(
        [linked = resolve(links, allMacros)](const ShortcutData &macro) { return !linked.contains(macro); });
    isAppPinToDrawer = row->pinToDrawer;
    isAppShortcutEnabledForSelectedApp = isEnabled == true;
    return true;
}

void ApplicationViewModel::setPinToDrawer(bool isPinned) {
    if (!selected || isPinned == isAppPinToDrawer)
        return;
    const bool isStored = needs.personalize.applyPinToDrawerChange(selected->id, isPinned);
    logLine("#####---updateUseApplicationDB---pinToDrawer ", isPinned, " result: ", isStored);
    load();
}

void ApplicationViewModel::setAppShortcutEnabled(bool isEnabled) {
    if (!selected)
        return;
    Tables &tables = needs.services.tables;
    tables.db.transaction([&] {
        return (isEnabled ? tables.shortcutEnable.upsert(userId(), selected->id, selected->name, true)
                          : tables.shortcutEnable.remove(userId(), selected->id)) &&
               needs.services.settingsPush.changed("AppShortcutEnableData", userId(), selected->id);
    });
    load();
}

bool ApplicationViewModel::deleteApplication() {
    Tables &tables = needs.services.tables;
    if (!selected || !tables.db.transaction([&] {
            return tables.applications.deleteApplication(selected->id, userId()) &&
                   tables.macros.deleteUserAppMacros(selected->id, userId()) &&
                   tables.shortcutEnable.remove(userId(), selected->id) && tellOfApplications() && tellOfMacros() &&
                   needs.services.settingsPush.changed("AppShortcutEnableData", userId(), selected->id);
        }))
        return false;
    const qint64 appId = selected->id;
    removeIconFiles(userId(), appId);
    needs.personalize.removeApplicationWidgets(appId);
    load();
    logLine("#####----deleteApplication----count---", userApplicationDB->applications.size());
    needs.images.sendImageAllFileDataFromQbFiles(userId(), "delete");
    return true;
}

bool ApplicationViewModel::changeShortcuts(const Edit &edit) {
    if (!selected || !storeShortcuts(edit))
        return false;
    load();
    return true;
}

// Changes only the shortcuts of the stored row.
bool ApplicationViewModel::storeShortcuts(const Edit &edit) {
    Tables &tables = needs.services.tables;
    return tables.db.transaction([&] {
        auto row = rowOf(selected->id, tables.applications.fetchApplications(userId()));
        return row && edit(row->shortCuts) && tables.applications.updateApplication(*row, userId()) &&
               tellOfApplications();
    });
}

void ApplicationViewModel::restoreDefaultShortcuts() {
    if (!selected)
        return logLine("❌ Selected app or user ID is nil");
    if (std::ranges::count(applications, selected->id, &ApplicationData::id) == 0)
        return logLine("❌ App with ID ", selected->id, " not found in applications");
    changeShortcuts([this](QList<ShortcutType> &references) {
        references = referencesTo(resolve(defaultShortcuts(*selected), offered));
        return true;
    });
}

bool ApplicationViewModel::createMacro(const QString &name, const QString &windows, const QString &mac) {
    if (!selected)
        return false;
    ShortcutData macro{0, name.toUpper(), "macros", "tools_action", "asset/application/tools_action.jpg", windows, mac};
    Tables &tables = needs.services.tables;
    const bool isStored = tables.db.transaction([&] {
        macro.id = tables.macros.insertMacro(macro).value_or(0);
        return macro.id != 0 && tables.macros.insertUserAppMacros(selected->id, userId(), referencesTo({macro})) &&
               tellOfMacros();
    });
    if (!isStored) {
        logLine("#####----createMacro----❌ Failed to insert macro");
        return false;
    }
    logLine("#####----createMacro----✅ Inserted macro ID: ", macro.id);
    load();
    toast.show("Macro Created Successfully.");
    return true;
}

bool ApplicationViewModel::deleteMacro(qint64 macroId) {
    const auto found = std::ranges::find(macros, macroId, &ShortcutData::id);
    if (found == macros.end()) {
        logLine("❌ Macro with ID ", macroId, " not found in allMacros");
        return false;
    }
    const ShortcutData macro = *found;
    const auto takeOut = [&](QList<ShortcutType> &references) {
        references.removeAll(ShortcutType{macro.id, macro.type});
        return true;
    };
    Tables &tables = needs.services.tables;
    if (!tables.db.transaction([&] {
            return storeShortcuts(takeOut) &&
                   tables.macros.deleteUserAppMacro(selected->id, userId(), macro.id, macro.type) &&
                   tables.macros.deleteMacro(macro.id) && tellOfMacros();
        })) {
        logLine("#####----deleteMacro----❌ Failed to delete macro ", macroId);
        return false;
    }
    load();
    return true;
}

bool ApplicationViewModel::tellOfApplications() {
    return needs.services.settingsPush.changed("ApplicationData", userId());
}

// All users share the macros.
bool ApplicationViewModel::tellOfMacros() {
    return needs.services.settingsPush.changed({"MacrosData", "UserAppMacroData"}, 0);
}
