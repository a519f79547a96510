/*
 * Turns stored layout entries into a home screen of grid, drawer and background, and an edited
 * home screen back into entries. Edits go through `change`: in one transaction it reads the stored
 * state anew, lets the edit work on a copy, and passes both to `store`, which writes the drawer
 * pins and then the layout and reports them for sending. The copy becomes the shown home screen
 * only when that has succeeded. `read` serves both loading and editing, so an edit never works on
 * an outdated state.
 */
#include "ViewModels/Personalize/PersonalizeViewModel.h"

#include "Hub/SettingsPush.h"
#include "ViewModels/Personalize/Wallpapers.h"
#include "ViewModels/Personalize/WidgetFactory.h"

namespace {

constexpr auto name = "#####-----PersonalizeViewModel----";

// Where a stored entry lies. One from the device may reach over the edge, but not over another.
std::optional<GridPosition> storedAnchor(const WidgetGrid &grid, const PersonalizeLayoutModel &entry, WidgetSize size) {
    // The smallest number is the top left cell, whatever the order of the list: 6, 5 gives 5. The
    // footprint then follows from the size, not from the other numbers.
    const auto anchor = entry.layoutId.isEmpty() ? std::nullopt : cellOfNumber(std::ranges::min(entry.layoutId));
    return anchor && occupants(grid, footprintCells(*anchor, size)).isEmpty() ? anchor : std::nullopt;
}

// Nothing else can be put there, unless it is there already.
void takeCells(WidgetGrid &grid, const PersonalizeLayoutModel &entry) {
    // Here the listed numbers themselves count, as the size may be unreadable. Numbers that name
    // no cell are passed over. The entry stays in `unknown` and is written back from there.
    for (const qint64 number : entry.layoutId)
        if (const auto cell = cellOfNumber(number); cell && !grid[cell->y][cell->x])
            grid[cell->y][cell->x] = GridCellContent{};
}

// The home screen in the form in which it is stored.
PersonalizeDataModel homeScreenModel(qint64 userId, const HomeScreen &home) {
    PersonalizeDataModel model{.userId = userId, .bgImage = home.background.imageName, .font = "Nasalization"};
    for (const auto &[widget, anchor] : placedWidgets(home.grid)) {
        PersonalizeLayoutModel entry{.userId = userId,
                                     .widgetType = widget.widgetType,
                                     .widgetSize = sizeText(widget.size),
                                     .widgetName = widget.name};
        for (const GridPosition cell : footprintCells(anchor, widget.size))
            entry.layoutId += cellNumber(cell);
        // A drawer's entry lists what lies in it, in order: applications 57, 12 and 90 get
        // positions 0, 1 and 2. Any other widget lists only itself.
        for (const WidgetModel &held : isDrawer(widget) ? home.drawer : QList{widget})
            entry.applications += {.position = entry.applications.size(), .appId = held.widgetId};
        model.layouts += entry;
    }
    model.layouts += home.unknown;
    // Puts the unknown entries, appended last, among the others: one in cells 3 and 4 comes before
    // a widget in cell 9. Entries without cells go to the end. A steady order matters because
    // `contentOf` compares the lists as they stand.
    std::ranges::stable_sort(model.layouts, {}, [](const PersonalizeLayoutModel &entry) {
        return entry.layoutId.isEmpty() ? std::numeric_limits<qint64>::max() : std::ranges::min(entry.layoutId);
    });
    return model;
}

// What the home screen holds, without the ids of its rows, to compare two of them.
QByteArray contentOf(PersonalizeDataModel model) {
    // A model built from the screen has no row ids yet, so with them it would never equal the
    // stored one. The parameter is a copy, and the caller's model keeps its ids.
    model.id.reset();
    for (PersonalizeLayoutModel &entry : model.layouts) {
        entry.id.reset();
        for (AppShortcutModel &application : entry.applications)
            application.id = application.layoutForeignKey = std::nullopt;
    }
    return toLine(model);
}

} // namespace

bool hasApplication(const QList<WidgetModel> &widgets, qint64 appId) {
    return std::ranges::count(widgets, appId, &WidgetModel::widgetId) > 0;
}

PersonalizeViewModel::PersonalizeViewModel(Needs given)
    : toast(given.clock, given.main), needs(given), home{.background = defaultWallpaper().first()} {}

// In the middle of a sync the tables hold half of what belongs together.
bool PersonalizeViewModel::isSyncing() const { return needs.sync.syncPhase() == DeviceSyncPhase::syncing; }

bool PersonalizeViewModel::loadUserPersonalizeDBData() {
    const auto userId = needs.constants.currentUserId();
    // With another user, the old content goes before anything is read. Otherwise it would stay on
    // view under the new user if a sync or a failed read came in between.
    if (std::exchange(shownUser, userId) != userId) {
        home = {.background = defaultWallpaper().first()};
        userApplicationDB.reset();
        applicationWidgets.clear();
    }
    const bool isRead = userId && !isSyncing() && read(*userId).has_value();
    // Emitted even when nothing was read, since the content may just have been cleared.
    Q_EMIT changed();
    return isRead;
}

Found<PersonalizeDataModel> PersonalizeViewModel::read(qint64 userId) {
    const auto stored = needs.tables.personalize.fetchPersonalizeData(userId);
    const auto rows = needs.tables.applications.fetchApplications(userId);
    // Nothing has been touched up to here, so a failed fetch leaves the shown state whole.
    if (!stored || !rows)
        return {};
    // Must be set before widgets are made: whether they are dimmed and what is pinned both depend
    // on these rows.
    userApplicationDB = rows;
    wallpapers = listWallpapers(userId);

    HomeScreen next;
    // The stored text is still the one from when the grid was emptied, so its widgets must not
    // come back. The background is taken from memory, because a wallpaper chosen for an empty grid
    // isn't stored either.
    if (toLine(*stored) == emptiedHome) {
        next.background = home.background;
    } else {
        // Something else has been stored since, by the device for example, and that counts again.
        emptiedHome.clear();
        // A picture that is still on its way from the device keeps its name.
        next.background =
            findWallpaper(wallpapers, userId, stored->bgImage).value_or(WallpaperModel{.imageName = stored->bgImage});
        for (const PersonalizeLayoutModel &entry : stored->layouts) {
            Found<CategoryCreateModel> task;
            if (entry.widgetType == WidgetType::rapidTask) {
                // For a rapid task, the id in the first application entry is that of its category.
                task = needs.tables.rapidActions.fetchCategoryById(entry.applications.value(0).appId, userId);
                // A failed read must not pass for a deleted task, or the next store would drop the
                // widget for good. So the whole reading ends, with `home` still as it was.
                if (task.failed())
                    return {};
                if (!task) // it has been deleted
                    continue;
            }
            // Entries are placed in stored order, so an earlier one keeps contested cells and a
            // later one that overlaps it is not placed.
            const auto widget = makeLayoutWidget(entry, task);
            if (!widget)
                next.unknown += entry;
            else if (const auto anchor = storedAnchor(next.grid, entry, widget->size))
                placeWidget(next.grid, withLastingId(*widget, cellNumber(*anchor)), *anchor);
        }
        // Only after the loop, so that unknown entries reserve just the cells that known widgets
        // have left.
        for (const PersonalizeLayoutModel &entry : std::as_const(next.unknown))
            takeCells(next.grid, entry);
    }
    next.drawer = storedDrawer(*stored);
    home = next;

    applicationWidgets.clear();
    for (const ApplicationDB &row : std::as_const(userApplicationDB->applications))
        if (!hasApplication(applicationWidgets, row.applicationId))
            applicationWidgets += withLastingId(needs.lookup.makeAppWidgetModel(row.applicationId));
    return stored;
}

// None for one that this version doesn't know.
std::optional<WidgetModel>
PersonalizeViewModel::makeLayoutWidget(const PersonalizeLayoutModel &entry,
                                       const std::optional<CategoryCreateModel> &task) const {
    const auto size = sizeFromText(entry.widgetSize);
    // Comes first, so a rapid task that happens to bear the drawer's name is still made as a task.
    if (task)
        return size ? makeRapidWidgetModel(*task, *size) : std::nullopt;
    if (entry.widgetType == WidgetType::builtIn || entry.widgetName == drawerName)
        return size ? makeWidgetModel(entry.widgetName, *size) : std::nullopt;
    // An unreadable size falls back to the smallest here, while for the other kinds it makes the
    // entry an unknown one.
    if (entry.widgetType == WidgetType::application)
        return applicationWidget(entry.applications.value(0).appId, size.value_or(WidgetSize::small_1x1));
    return std::nullopt;
}

// What lies in the drawer: what the layout says, or else the pinned applications.
QList<WidgetModel> PersonalizeViewModel::storedDrawer(const PersonalizeDataModel &stored) const {
    QList<WidgetModel> drawer;
    const auto add = [&](qint64 appId) {
        if (!hasApplication(drawer, appId))
            drawer += withLastingId(applicationWidget(appId));
    };
    for (const PersonalizeLayoutModel &entry : stored.layouts)
        if (entry.widgetName == drawerName && entry.widgetType != WidgetType::rapidTask)
            for (const AppShortcutModel &application : entry.applications)
                add(application.appId);
    // Also applies when a drawer entry exists but is empty. That is why emptying the drawer must
    // clear the pins as well: otherwise they would fill it again at the next reading.
    if (drawer.isEmpty())
        for (const ApplicationDB &row : userApplicationDB->applications)
            if (row.pinToDrawer)
                add(row.applicationId);
    return drawer;
}

bool PersonalizeViewModel::change(const Edit &edit) {
    const auto userId = needs.constants.currentUserId();
    if (!userId)
        return false;
    if (isSyncing())
        return toast.show("The device is being synced. Try again in a moment."), false;

    // Tells a refusal by the edit from a failure. It starts as true so that a failed read, which
    // never reaches the edit, counts as a failure and is shown to the person.
    bool isWanted = true;
    HomeScreen next;
    const bool isStored = needs.tables.db.transaction([&] {
        // Inside the transaction, so that nothing else can be stored between this reading and the
        // writing.
        const auto stored = read(*userId);
        if (!stored)
            return false;
        next = home;
        isWanted = edit(next);
        return isWanted && store(*stored, next);
    });
    if (isStored)
        home = next;
    else if (isWanted)
        toast.show("The home screen could not be saved.");
    // Needed after a refusal or failure too, because `read` may have replaced what is shown.
    Q_EMIT changed();
    return isStored;
}

bool PersonalizeViewModel::store(const PersonalizeDataModel &stored, const HomeScreen &changed) {
    const qint64 userId = stored.userId;
    // Before the two early returns below, since pins can change while the layout is empty or stays
    // the same.
    if (!syncDrawerPinsToApplicationRows(userId, changed))
        return false;
    const PersonalizeDataModel model = homeScreenModel(userId, changed);
    if (model.layouts.isEmpty()) {
        // The stored layout is left alone and only remembered, so that `read` can recognise it and
        // keep the grid empty.
        emptiedHome = toLine(stored);
        return true;
    }
    if (contentOf(model) == contentOf(stored)) {
        logLine(name, "⏭️ generateLayoutModel: layout unchanged — skipping sync");
        return true;
    }
    const bool isStored = needs.tables.personalize.replacePersonalizeData(model);
    logLine(name, "💾 DB insert: ", isStored ? "✅" : "❌");
    return isStored && needs.settingsPush.changed("PersonalizeData", userId);
}

// An empty drawer says nothing of them, so the device learns of the pins by the applications.
bool PersonalizeViewModel::syncDrawerPinsToApplicationRows(qint64 userId, const HomeScreen &changed) {
    // Rows that already agree are skipped, and the first failure ends the loop. With only 57 in
    // the drawer, a pinned 12 loses its pin and an unpinned 57 gets one; an application without a
    // row has no pin to write.
    return std::ranges::all_of(userApplicationDB->applications, [&](const ApplicationDB &row) {
        const bool isPinned = hasApplication(changed.drawer, row.applicationId);
        return row.pinToDrawer == isPinned ||
               (needs.tables.applications.updatePinToDrawer(row.applicationId, userId, isPinned) &&
                needs.settingsPush.changed("ApplicationData", userId));
    });
}

bool PersonalizeViewModel::addWidget(const WidgetModel &widget) {
    // Speaks only of room. If the edit never runs or storing fails, it stays true, and callers
    // don't report a full grid by mistake.
    bool hasRoom = true;
    change([&](HomeScreen &home) {
        const auto anchor = firstFitPosition(home.grid, widget.size);
        hasRoom = anchor.has_value();
        if (anchor)
            placeWidget(home.grid, widget, *anchor);
        return hasRoom;
    });
    return hasRoom;
}

void PersonalizeViewModel::placeAddedApplication(qint64 appId) {
    const WidgetModel widget = applicationWidget(appId);
    change([&](HomeScreen &home) {
        // Already present and no room are both refusals: nothing is stored and no message appears.
        const auto anchor = findWidget(home.grid, widget) ? std::nullopt : firstFitPosition(home.grid, widget.size);
        if (anchor)
            placeWidget(home.grid, widget, *anchor);
        return anchor.has_value();
    });
    // Done even if the widget was not placed, as the device must still learn of the new
    // application.
    syncApplicationAvailabilityToPc(true);
}

bool PersonalizeViewModel::applyPinToDrawerChange(qint64 appId, bool pinned) {
    logLine(name, "📌 applyPinToDrawerChange appId=", appId, " pinned=", pinned);
    return change([&](HomeScreen &home) {
        // Answers true although nothing changes, so `store` still runs and can bring a differing
        // pin into line.
        if (hasApplication(home.drawer, appId) == pinned)
            return true;
        if (pinned)
            home.drawer += applicationWidget(appId);
        else
            home.drawer.removeIf([appId](const WidgetModel &widget) { return widget.widgetId == appId; });
        return true;
    });
}

void PersonalizeViewModel::removeApplicationWidgets(qint64 appId) {
    change([appId](HomeScreen &home) {
        const bool wasInDrawer =
            home.drawer.removeIf([appId](const WidgetModel &widget) { return widget.widgetId == appId; }) > 0;
        // A copy, because the loop alters the grid, and to see afterwards whether anything was
        // removed.
        const WidgetGrid before = home.grid;
        // The kind is checked as well, because a rapid task's widget carries its category's id,
        // which may equal an application's.
        for (const PlacedWidget &placed : placedWidgets(before))
            if (isApplication(placed.widget) && placed.widget.widgetId == appId)
                removeWidget(home.grid, placed);
        return wasInDrawer || home.grid != before;
    });
}

void PersonalizeViewModel::sendApplications() {
    // The list of applications is reported first; their availability follows from the worker.
    if (const auto userId = needs.constants.currentUserId())
        needs.settingsPush.changed("SystemAppData", *userId);
    syncApplicationAvailabilityToPc(true);
}

WidgetModel PersonalizeViewModel::applicationWidget(qint64 appId, WidgetSize size) const {
    return needs.lookup.makeAppWidgetModel(appId, size, !isAppInstalledOnMac(appId));
}

bool PersonalizeViewModel::selectWallpaper(const WallpaperModel &wallpaper) {
    return change(
        [chosen = wallpaper](HomeScreen &home) { // a copy: `wallpaper` may lie in the list that loading replaces
            home.background = chosen;
            return true;
        });
}

void PersonalizeViewModel::startDragSession(const WidgetModel &widget) {
    // A copy, so the drag outlives a reload of the list that the widget came from.
    dragged = widget;
    logLine(name, "🧲 startDragSession token=", dragToken(widget));
}

void PersonalizeViewModel::clearDragSession(const char *reason) {
    if (dragged)
        logLine(name, "🧹 clearDragSession reason=", reason, " token=", dragToken(*dragged));
    dragged.reset();
}
