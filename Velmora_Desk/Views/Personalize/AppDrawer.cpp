/*
 * Keeps the drawer's contents, place and open state in line with the home screen, and tells the
 * device of each call to open or close it.
 */
#include "Views/Personalize/AppDrawer.h"

#include "Hub/DataCentralManager.h"
#include "ViewModels/Personalize/PersonalizeViewModel.h"
#include "Views/Personalize/WidgetEntry.h"

void AppDrawer::update() {
    items.set(model.drawerDroppedWidgets(), [](const WidgetModel &widget) {
        return widgetEntry(widget, {{"appId", widget.widgetId}});
    });
    const auto placed = findDrawerWidget(model.gridWidgets());
    // The exchange stores the new place and yields the old one, so an open drawer that moved from
    // column 1 to 0 closes.
    const GridPosition before = std::exchange(drawerGridPosition, placed ? placed->anchor : GridPosition());
    column = drawerGridPosition.x;
    if (isDrawerExpanded() && before != drawerGridPosition)
        expand(false, false);
}

bool AppDrawer::hides(const PlacedWidget &placed) const {
    const int top = drawerGridPosition.y;
    // The open drawer covers rows top and top + 1 in every column. With top 1, a widget at row 0
    // is hidden if two rows high, not if one.
    return isDrawerExpanded() && !isDrawer(placed.widget) && placed.anchor.y <= top + 1 &&
           placed.anchor.y + rowsOf(placed.widget.size) > top;
}

void AppDrawer::removeItem(qint64 appId) { model.applyPinToDrawerChange(appId, false); }

void AppDrawer::expand(bool left, bool right) {
    const bool wasExpanded = isDrawerExpanded();
    isExpandedLeft = left;
    isExpandedRight = right;
    hub.send(AppDrawerDetails{.command = {.isExpanded = isDrawerExpanded()}});
    if (wasExpanded != isDrawerExpanded())
        Q_EMIT expansionChanged();
}
