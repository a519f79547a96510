#include "ViewModels/Personalize/PersonalizeViewModel.h"

#include "Hub/DeviceSync.h"
#include "ViewModels/Personalize/Wallpapers.h"
#include "ViewModels/Personalize/WidgetFactory.h"

namespace {

constexpr auto name = "#####-----PersonalizeViewModel----";
constexpr auto refreshDelay = 100ms;

bool hasApplication(const QList<WidgetModel> &widgets, qint64 appId) {
    return std::ranges::count(widgets, appId, &WidgetModel::widgetId) > 0;
}

// Where a stored entry lies. One from the device may reach over the edge, but not over another.
std::optional<GridPosition> storedAnchor(const WidgetGrid &grid, const PersonalizeLayoutModel &entry, WidgetSize size) {
    const auto anchor = entry.layoutId.isEmpty() ? std::nullopt : cellOfNumber(std::ranges::min(entry.layoutId));
    return anchor && occupants(grid, footprintCells(*anchor, size)).isEmpty() ? anchor : std::nullopt;
}

} // namespace

PersonalizeViewModel::PersonalizeViewModel(Needs given)
    : toast(given.clock, given.main), needs(given), background(defaultWallpaper().first()) {
    connect(&needs.constants, &AppConstants::currentUserChanged, this, &PersonalizeViewModel::forget);
    connect(&needs.sync, &DeviceSync::syncedDataArrived, this, &PersonalizeViewModel::forget);
    connect(&needs.sync, &DeviceSync::homeScreensStored, this, &PersonalizeViewModel::forget);
    connect(&needs.constants, &AppConstants::applicationsChanged, this,
            [this] { refreshAvailabilityPresentationWhenIdle(); });
}

void PersonalizeViewModel::forget() {
    loadedUser.reset();
    Q_EMIT outdated();
}

// In the middle of a sync the tables hold half of what belongs together.
bool PersonalizeViewModel::isLoaded() const {
    return loadedUser && loadedUser == needs.constants.currentUserId() &&
           needs.sync.syncPhase() != DeviceSyncPhase::syncing;
}

bool PersonalizeViewModel::loadUserPersonalizeDBData() {
    loadedUser = needs.constants.currentUserId();
    if (!isLoaded() || !readHomeScreen(*loadedUser)) {
        loadedUser.reset();
        grid = {};
        drawer.clear();
        userApplicationDB.reset();
        applicationWidgets.clear();
        Q_EMIT changed();
        return false;
    }
    logLine(name, "✅ loadUserPersonalizeDBData complete — drawer: ", drawer.size());
    if (toLine(homeScreen()) != lastLayoutSignature)
        lastLayoutSignature.clear();

    rebuildApplicationWidgets();
    if (clearApplications([this](qint64 appId) { return !hasApplication(applicationWidgets, appId); }))
        generateLayoutModel();
    Q_EMIT changed();
    return true;
}

bool PersonalizeViewModel::readHomeScreen(qint64 userId) {
    logLine(name, "🔄 loadUserPersonalizeDBData() — userId=", userId);
    const auto stored = needs.tables.personalize.fetchPersonalizeData(userId);
    userApplicationDB = needs.tables.applications.fetchApplications(userId);
    if (!stored || !userApplicationDB)
        return false;

    // A picture that is still on its way from the device keeps its name.
    wallpapers = listWallpapers(userId);
    background =
        findWallpaper(wallpapers, userId, stored->bgImage).value_or(WallpaperModel{.imageName = stored->bgImage});

    grid = {};
    for (const PersonalizeLayoutModel &entry : stored->layouts) {
        const Found<WidgetModel> widget = makeLayoutWidget(entry);
        if (widget.failed())
            return false;
        if (const auto anchor = widget ? storedAnchor(grid, entry, widget->size) : std::nullopt)
            placeWidget(grid, *widget, *anchor);
    }
    fillDrawer(*stored);
    return true;
}

Found<WidgetModel> PersonalizeViewModel::makeLayoutWidget(const PersonalizeLayoutModel &entry) const {
    const auto size = sizeFromText(entry.widgetSize);
    const qint64 id = entry.applications.value(0).appId;
    if (entry.widgetType == WidgetType::rapidTask) {
        const auto task = needs.tables.rapidActions.fetchCategoryById(id, *loadedUser);
        return {task && size ? makeRapidWidgetModel(*task, *size) : std::nullopt, task.error};
    }
    if (entry.widgetType == WidgetType::builtIn || entry.widgetName == drawerName)
        return {size ? makeWidgetModel(entry.widgetName, *size) : std::nullopt};
    return {applicationWidget(id, size.value_or(WidgetSize::small_1x1))};
}

// With what the layout has in it, or else with the pinned applications.
void PersonalizeViewModel::fillDrawer(const PersonalizeDataModel &stored) {
    drawer.clear();
    for (const PersonalizeLayoutModel &entry : stored.layouts)
        if (entry.widgetName == drawerName && entry.widgetType != WidgetType::rapidTask)
            for (const AppShortcutModel &application : entry.applications)
                if (!isInDrawer(application.appId))
                    drawer += applicationWidget(application.appId);
    if (!drawer.isEmpty())
        return;
    for (const ApplicationDB &row : std::as_const(userApplicationDB->applications))
        if (row.pinToDrawer)
            drawer += applicationWidget(row.applicationId);
}

void PersonalizeViewModel::generateLayoutModel() {
    if (!ensureLoaded())
        return;
    if (findDrawerWidget(grid))
        syncDrawerPinsToApplicationRows();

    const PersonalizeDataModel home = homeScreen();
    const QByteArray signature = toLine(home);
    if (signature == lastLayoutSignature)
        return logLine(name, "⏭️ generateLayoutModel: layout unchanged — skipping sync");
    if (home.layouts.isEmpty())
        return;

    const bool isStored = needs.tables.personalize.replacePersonalizeData(home);
    logLine(name, "💾 DB insert: ", isStored ? "✅" : "❌");
    lastLayoutSignature = isStored && sendPersonalizeData() ? signature : QByteArray();
    if (!isStored)
        toast.show("The home screen could not be saved.");
}

void PersonalizeViewModel::rapidTasksChanged() {
    if (loadUserPersonalizeDBData())
        generateLayoutModel();
}

PersonalizeDataModel PersonalizeViewModel::homeScreen() const {
    PersonalizeDataModel home{.userId = *loadedUser, .bgImage = background.imageName, .font = "Nasalization"};
    for (const auto &[widget, anchor] : placedWidgets(grid)) {
        PersonalizeLayoutModel entry{.userId = home.userId,
                                     .widgetType = widget.widgetType,
                                     .widgetSize = sizeText(widget.size),
                                     .widgetName = widget.name};
        for (const GridPosition cell : footprintCells(anchor, widget.size))
            entry.layoutId += cellNumber(cell);
        for (const WidgetModel &held : isDrawer(widget) ? drawer : QList{widget})
            entry.applications += {.position = entry.applications.size(), .appId = held.widgetId};
        home.layouts += entry;
    }
    return home;
}

bool PersonalizeViewModel::sendPersonalizeData() {
    const auto homes = needs.tables.personalize.getAllPersonalizeData();
    return !homes.failed() && needs.hub.send(PersonalizeSyncDataModel{"create", "PersonalizeData", homes});
}

void PersonalizeViewModel::commit() {
    generateLayoutModel();
    Q_EMIT changed();
}

void PersonalizeViewModel::changeGrid(const WidgetGrid &changed) {
    if (!isLoaded()) // it was made from a grid that is not the user's
        return;
    grid = changed;
    commit();
}

bool PersonalizeViewModel::addWidget(const WidgetModel &widget) {
    const auto anchor = ensureLoaded() ? firstFitPosition(grid, widget.size) : std::nullopt;
    if (!anchor)
        return false;
    placeWidget(grid, widget, *anchor);
    commit();
    return true;
}

void PersonalizeViewModel::placeAddedApplication(qint64 appId) {
    const WidgetModel widget = applicationWidget(appId);
    if (ensureLoaded() && !findWidget(grid, widget))
        addWidget(widget);
    syncApplicationAvailabilityToPc(true);
}

bool PersonalizeViewModel::isInDrawer(qint64 appId) const { return hasApplication(drawer, appId); }

void PersonalizeViewModel::applyPinToDrawerChange(qint64 appId, bool pinned) {
    logLine(name, "📌 applyPinToDrawerChange appId=", appId, " pinned=", pinned);
    if (isLoaded() && pinned && isInDrawer(appId))
        return logLine(name, "⚠️ appId=", appId, " already in drawer, skipping");
    if (!ensureLoaded())
        return;
    drawer.removeIf([appId](const WidgetModel &widget) { return widget.widgetId == appId; });
    if (pinned)
        drawer += applicationWidget(appId);
    syncDrawerPinsToApplicationRows();
    commit();
}

void PersonalizeViewModel::syncDrawerPinsToApplicationRows() {
    const auto rows = needs.tables.applications.fetchApplications(*loadedUser);
    if (!rows)
        return;
    for (const ApplicationDB &row : rows->applications)
        if (row.pinToDrawer != isInDrawer(row.applicationId))
            needs.tables.applications.updatePinToDrawer(row.applicationId, *loadedUser, !row.pinToDrawer);
}

void PersonalizeViewModel::removeApplicationWidgets(qint64 appId) {
    if (!ensureLoaded())
        return;
    const auto isIt = [appId](const WidgetModel &widget) { return widget.widgetId == appId; };
    userApplicationDB->applications.removeIf([appId](const ApplicationDB &row) { return row.applicationId == appId; });
    applicationWidgets.removeIf(isIt);
    const bool wasInDrawer = drawer.removeIf(isIt) > 0;
    if (clearApplications([appId](qint64 id) { return id == appId; }) || wasInDrawer)
        generateLayoutModel();
    Q_EMIT changed();
}

// From the grid. Whether there were any.
bool PersonalizeViewModel::clearApplications(const std::function<bool(qint64)> &isGone) {
    const WidgetGrid before = grid;
    for (const PlacedWidget &placed : placedWidgets(before))
        if (isApplication(placed.widget) && isGone(placed.widget.widgetId))
            removeWidget(grid, placed);
    return grid != before;
}

void PersonalizeViewModel::syncApplicationAvailabilityToPc(bool syncToDevice) {
    needs.lookup.syncAvailability([this, syncToDevice](const ApplicationDBModel &rows) {
        userApplicationDB = rows;
        refreshAvailabilityPresentationWhenIdle();
        if (syncToDevice && !rows.applications.isEmpty() && needs.sync.syncPhase() != DeviceSyncPhase::syncing)
            needs.hub.send(ApplicationBTModel{"create", "ApplicationData", {rows}});
    });
}

void PersonalizeViewModel::sendApplications() {
    const auto userId = needs.constants.currentUserId();
    if (!userId || needs.sync.syncPhase() == DeviceSyncPhase::syncing)
        return;
    if (const auto added = needs.tables.systemApps.getByUserId(*userId))
        needs.hub.send(SystemAppModel{"create", "SystemAppData", {*added}});
    else
        logLine("#####-----SystemAppDBManager---- No SystemAppData for userId: ", *userId);
    syncApplicationAvailabilityToPc(true);
}

void PersonalizeViewModel::refreshAvailabilityPresentationWhenIdle(int retriesRemaining) {
    if (!loadedUser)
        return;
    presentationRefresh = needs.clock.after(refreshDelay, needs.main, [this, retriesRemaining] {
        if (!isLoaded())
            return;
        if (!dragged) {
            rebuildApplicationWidgets();
            Q_EMIT changed();
        } else if (retriesRemaining > 0) {
            logLine(name, "⏳ refreshAvailabilityPresentationWhenIdle deferred retriesRemaining=", retriesRemaining,
                    " token=", dragToken(*dragged));
            refreshAvailabilityPresentationWhenIdle(retriesRemaining - 1);
        }
    });
}

WidgetModel PersonalizeViewModel::applicationWidget(qint64 appId, WidgetSize size) const {
    return needs.lookup.makeAppWidgetModel(appId, size, !isAppInstalledOnMac(appId));
}

// Those of drawer and grid stay the widgets that they are.
void PersonalizeViewModel::rebuildApplicationWidgets() {
    const auto renewed = [this](const WidgetModel &widget) {
        WidgetModel fresh = applicationWidget(widget.widgetId, widget.size);
        fresh.id = widget.id;
        return fresh;
    };
    std::ranges::transform(drawer, drawer.begin(), renewed);
    for (const auto &[widget, anchor] : placedWidgets(grid))
        if (isApplication(widget))
            placeWidget(grid, renewed(widget), anchor);

    applicationWidgets.clear();
    for (const ApplicationDB &row : std::as_const(userApplicationDB->applications))
        if (!hasApplication(applicationWidgets, row.applicationId))
            applicationWidgets += needs.lookup.makeAppWidgetModel(row.applicationId);
}

void PersonalizeViewModel::selectWallpaper(const WallpaperModel &wallpaper) {
    const WallpaperModel chosen = wallpaper; // it may be of the list, which loading replaces
    if (!ensureLoaded())
        return;
    background = chosen;
    commit();
}

void PersonalizeViewModel::loadWallpapersForCurrentUser() {
    if (!isLoaded())
        return;
    wallpapers = listWallpapers(*loadedUser);
    background = findWallpaper(wallpapers, *loadedUser, background.imageName).value_or(background);
    Q_EMIT changed();
}

void PersonalizeViewModel::showNoSpaceToast() {
    const bool isSyncing = needs.sync.syncPhase() == DeviceSyncPhase::syncing;
    toast.show(isSyncing ? "The device is being synced. Try again in a moment." : "No space available on grid.");
}

void PersonalizeViewModel::startDragSession(const WidgetModel &widget) {
    dragged = widget;
    logLine(name, "🧲 startDragSession name=", widget.name, " type=", widget.widgetType,
            " token=", dragToken(widget));
}

void PersonalizeViewModel::clearDragSession(const char *reason) {
    if (dragged)
        logLine(name, "🧹 clearDragSession reason=", reason, " name=", dragged->name, " token=", dragToken(*dragged));
    dragged.reset();
}
