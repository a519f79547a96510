#include "ViewModels/Applications/ApplicationViewModel.h"

#include "Hub/DeviceImages.h"
#include "Models/Resource.h"
#include "Persistence/Tables.h"
#include "Platform/Files/Places.h"
#include "ViewModels/Applications/ApplicationMessages.h"
#include "ViewModels/Applications/ApplicationShortcuts.h"
#include "ViewModels/Personalize/PersonalizeViewModel.h"
#include "ViewModels/ScreenServices.h"

#include <QFile>
#include <QPointer>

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
          loadResourceJSON<ApplicationDataModel>("applicationData").value_or(ApplicationDataModel()).applications) {
    connect(&needs.services.constants, &AppConstants::applicationsChanged, this, &ApplicationViewModel::changed);
    reloadApplications();
}

void ApplicationViewModel::synchronize() {
    needs.personalize.loadUserPersonalizeDBData();
    sendMacrosData();
    sendAllApplicationData(needs.services, [this](qint64 appId) { return isApplicationAvailable(appId); });
    needs.services.applications.refresh([self = QPointer(this)] {
        if (self)
            self->syncApplicationAvailability();
    });
}

void ApplicationViewModel::reloadApplications() {
    const qint64 userId = needs.services.constants.currentUserId().value_or(0);
    if (const auto rows = needs.services.tables.applications.fetchApplications(userId))
        userApplicationDB = rows;
    Q_EMIT changed();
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
    if (!load(applicationForId(appId)))
        return false;
    sendOwnApplications();
    sendMacrosData();
    return true;
}

// One that has been uninstalled is still there to be deleted.
ApplicationData ApplicationViewModel::applicationForId(qint64 appId) const {
    const auto known = std::ranges::find(applications, appId, &ApplicationData::id);
    return known != applications.end() ? *known : ApplicationData{appId, needs.lookup.applicationName(appId)};
}

// All of it or nothing: a grid that lacked what could not be read would be stored without it.
bool ApplicationViewModel::load(const ApplicationData &application) {
    const auto userId = needs.services.constants.currentUserId();
    if (!userId) {
        logLine("#####----❌ User ID is nil");
        return false;
    }
    Tables &tables = needs.services.tables;
    const QList<ShortcutData> tools = loadShortcut(application.name);
    const auto allMacros = tables.macros.fetchAllMacros();
    const auto links = tables.macros.fetchAppMacros(application.id, *userId);
    const Found<bool> isEnabled = tables.shortcutEnable.fetchIsEnabled(*userId, application.id);
    auto rows = tables.applications.fetchApplications(*userId);
    if (rows && !rowOf(application.id, rows) &&
        tables.applications.upsertApplication(
            {.isAvailable = isApplicationAvailable(application.id),
             .applicationId = application.id,
             .shortCuts = referencesTo(resolve(defaultShortcuts(application), tools))},
            *userId))
        rows = tables.applications.fetchApplications(*userId);
    const auto row = rowOf(application.id, rows);
    if (!row || allMacros.failed() || links.failed() || isEnabled.failed()) {
        logLine("#####----selectApplication----❌ Failed to read application ", application.id);
        return false;
    }

    userApplicationDB = rows;
    selected = application;
    owner = *userId;
    offered = tools;
    chosen = resolve(row->shortCuts, tools + allMacros);
    macros = allMacros;
    macros.removeIf(
        [linked = resolve(links, allMacros)](const ShortcutData &macro) { return !linked.contains(macro); });
    isAppPinToDrawer = row->pinToDrawer;
    isAppShortcutEnabledForSelectedApp = isEnabled == true;
    Q_EMIT changed();
    return true;
}

// The device learns of it with its home screen.
void ApplicationViewModel::setPinToDrawer(bool isPinned) {
    if (!selected || isPinned == isAppPinToDrawer)
        return;
    const bool isStored =
        needs.services.tables.applications.updatePinToDrawer(selected->id, owner, isPinned).changedRows > 0;
    logLine("#####---updateUseApplicationDB---pinToDrawer ", isPinned, " result: ", isStored);
    if (!isStored)
        return;
    isAppPinToDrawer = isPinned;
    needs.personalize.applyPinToDrawerChange(selected->id, isPinned);
    reloadApplications();
}

void ApplicationViewModel::setAppShortcutEnabled(bool isEnabled) {
    ShortcutEnableDBManager &table = needs.services.tables.shortcutEnable;
    if (!selected ||
        !(isEnabled ? table.upsert(owner, selected->id, selected->name, true) : table.remove(owner, selected->id)))
        return;
    isAppShortcutEnabledForSelectedApp = isEnabled;
    needs.services.hub.send(
        ShortcutEnableBTModel{"update", "AppShortcutEnableData", {{owner, selected->id, selected->name, isEnabled}}});
}

bool ApplicationViewModel::deleteApplication() {
    if (!selected || !needs.services.tables.applications.deleteApplication(selected->id, owner))
        return false;
    const qint64 appId = std::exchange(selected, std::nullopt)->id;
    offered = chosen = macros = {};
    userApplicationDB->applications.removeIf([appId](const ApplicationDB &row) { return row.applicationId == appId; });
    removeIconFiles(owner, appId);
    needs.personalize.removeApplicationWidgets(appId);
    reloadApplications();
    needs.services.hub.send(ApplicationBTModel{"create", "ApplicationData", {*userApplicationDB}});
    logLine("#####----deleteApplication----count---", userApplicationDB->applications.size());
    needs.images.sendImageAllFileDataFromQbFiles(owner, "delete");
    return true;
}

bool ApplicationViewModel::setSelectedShortcuts(const QList<ShortcutData> &shortcuts) {
    if (!selected || !storeShortcuts(shortcuts))
        return false;
    if (load(*selected))
        sendOwnApplications();
    return true;
}

// The rest of the row stays as it is stored.
bool ApplicationViewModel::storeShortcuts(const QList<ShortcutData> &shortcuts) {
    Tables &tables = needs.services.tables;
    return tables.db.transaction([&] {
        auto row = rowOf(selected->id, tables.applications.fetchApplications(owner));
        if (!row)
            return false;
        row->shortCuts = referencesTo(shortcuts);
        return tables.applications.updateApplication(*row, owner);
    });
}

void ApplicationViewModel::restoreDefaultShortcuts() {
    if (!selected)
        return logLine("❌ Selected app or user ID is nil");
    if (std::ranges::count(applications, selected->id, &ApplicationData::id) > 0) {
        setSelectedShortcuts(resolve(defaultShortcuts(*selected), offered));
        return;
    }
    logLine("❌ App with ID ", selected->id, " not found in applications");
    chosen.clear();
    Q_EMIT changed();
}

bool ApplicationViewModel::createMacro(const QString &name, const QString &windows, const QString &mac) {
    if (!selected)
        return false;
    ShortcutData macro{0, name.toUpper(), "macros", "tools_action", "asset/application/tools_action.jpg", windows, mac};
    Tables &tables = needs.services.tables;
    const bool isStored = tables.db.transaction([&] {
        macro.id = tables.macros.insertMacro(macro).value_or(0);
        return macro.id != 0 && tables.macros.insertUserAppMacros(selected->id, owner, referencesTo({macro}));
    });
    if (!isStored) {
        logLine("#####----createMacro----❌ Failed to insert macro");
        return false;
    }
    logLine("#####----createMacro----✅ Inserted macro ID: ", macro.id);
    macros += macro;
    Q_EMIT changed();
    sendMacrosData();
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
    QList<ShortcutData> remaining = chosen;
    remaining.removeOne(macro);
    Tables &tables = needs.services.tables;
    if (!tables.db.transaction([&] {
            return storeShortcuts(remaining) &&
                   tables.macros.deleteUserAppMacro(selected->id, owner, macro.id, macro.type) &&
                   tables.macros.deleteMacro(macro.id);
        })) {
        logLine("#####----deleteMacro----❌ Failed to delete macro ", macroId);
        return false;
    }
    load(*selected);
    sendAllApplicationData(needs.services, [this](qint64 appId) { return isApplicationAvailable(appId); });
    sendMacrosData();
    return true;
}

// The device gets the rows that have changed; all of them when none has.
void ApplicationViewModel::syncApplicationAvailability() {
    needs.lookup.syncAvailability(
        [this, self = QPointer(this), before = userApplicationDB](const ApplicationDBModel &rows) {
            if (!self)
                return;
            ApplicationDBModel news = rows;
            news.applications.removeIf([&](const ApplicationDB &row) {
                return rowOf(row.applicationId, before).value_or(row).isAvailable == row.isAvailable;
            });
            userApplicationDB = rows;
            Q_EMIT changed();
            if (!rows.applications.isEmpty())
                needs.services.hub.send(
                    ApplicationBTModel{"create", "ApplicationData", {news.applications.isEmpty() ? rows : news}});
        });
    needs.personalize.syncApplicationAvailabilityToPc(false);
}

void ApplicationViewModel::sendOwnApplications() {
    sendApplications(needs.services, {*userApplicationDB},
                     [this](qint64 appId) { return isApplicationAvailable(appId); });
}

// The device would take the empty list of a failed read for all there is.
void ApplicationViewModel::sendMacrosData() {
    const auto allMacros = needs.services.tables.macros.fetchAllMacros();
    const auto links = needs.services.tables.macros.fetchAllUserAppMacros();
    if (allMacros.failed() || links.failed())
        return;
    needs.services.hub.send(ShortcutBTModel{"create", "MacrosData", {allMacros}});
    needs.services.hub.send(UserAppMacroSyncModel{"create", "UserAppMacroData", links});
}
