/*
 * Turns a drag over the picture of the home screen into feedback and, on release, into a change of
 * the grid or the drawer. A point becomes a cell, the token is checked against the widget being
 * dragged, and goesToDrawer then decides which of the two is meant, for the feedback and the drop
 * alike. A drop on the picture is worked out on the home screen that the model passes in, and the
 * returned bool tells the model whether it succeeded.
 */
#include "ViewModels/Personalize/WidgetDropDelegate.h"

#include "ViewModels/Personalize/PersonalizeViewModel.h"

#include <QPointF>

namespace {

constexpr auto name = "#####-----WidgetDropDelegate----";
constexpr auto drawerLog = "#####---DrawerDropDelegate---";

// Larger applications and other kinds of widget are treated as grid drops even over the drawer,
// which then has to make room.
bool goesToDrawer(const WidgetGrid &grid, const WidgetModel &widget, GridPosition cell) {
    return isApplication(widget) && widget.size == WidgetSize::small_1x1 && isCellInDrawerArea(grid, cell);
}

} // namespace

std::optional<GridPosition> WidgetDropDelegate::gridPosition(QPointF place) {
    // Four cells and three gaps: 4 * 110 + 3 * 2.5 = 447.5.
    constexpr qreal extent = cellSize * gridDimension + spacing * (gridDimension - 1);
    const auto isInside = [](qreal at) { return at >= 0 && at <= extent; };
    const auto index = [](qreal at) {
        // One step is 112.5, so 114 gives index 0, 115 gives 1 and 447.5 gives 3. Below 2.5 the
        // quotient is slightly negative and is cut to 0.
        return std::clamp(int((at - spacing) / (cellSize + spacing)), 0, gridDimension - 1);
    };
    if (!isInside(place.x()) || !isInside(place.y()))
        return std::nullopt;
    return GridPosition{index(place.x()), index(place.y())};
}

WidgetDropDelegate::Feedback WidgetDropDelegate::dropEntered(const QString &token, GridPosition cell) const {
    const auto widget = resolveDraggingItem(token);
    if (!widget)
        return {};
    // An application that is in the drawer already gets no feedback here, though dropping it makes
    // the drawer move aside.
    if (goesToDrawer(model.gridWidgets(), *widget, cell))
        return {.isDrawerHovered = !model.isInDrawer(widget->widgetId)};
    // The highlight shows the anchor and not the cell under the pointer: a 2x2 widget held over
    // column 3 is shown at column 2.
    return {.highlightedPosition = dropAnchor(cell, widget->size)};
}

bool WidgetDropDelegate::performDrop(const QString &token, GridPosition cell) {
    const auto widget = resolveDraggingItem(token);
    if (!widget) {
        logLine(name, "❌ performDrop without activeDraggingItem target=(", cell.x, ",", cell.y, ")");
        return false;
    }
    bool hasRoom = true;
    const bool didDrop = model.change([&](HomeScreen &home) {
        // This has to be found out before drop changes `home`, or a new widget would look like one
        // that was there before.
        const bool isMove = findWidget(home.grid, *widget) || goesToDrawer(home.grid, *widget, cell);
        const bool isPlaced = drop(home, *widget, cell);
        hasRoom = isPlaced || isMove; // a refused move says nothing about the room
        return isPlaced;
    });
    if (!hasRoom)
        model.showNoSpaceToast();
    logLine(name, "📥 performDrop target=(", cell.x, ",", cell.y, ") token=", token, " didDrop=", didDrop);
    return didDrop;
}

bool WidgetDropDelegate::validateDrawerDrop(const QString &token) const {
    const auto widget = resolveDraggingItem(token);
    return widget && isApplication(*widget) && findDrawerWidget(model.gridWidgets());
}

void WidgetDropDelegate::performDrawerDrop(const QString &token) {
    if (!validateDrawerDrop(token))
        return logLine(drawerLog, "Drop rejected: Invalid widget or not an appWidget");
    // The check above passes only while a widget is being dragged, so there is a value here.
    const WidgetModel widget = *model.draggingWidget();
    if (model.isInDrawer(widget.widgetId))
        return logLine(drawerLog, "Drop rejected: Widget ", widget.name, " already in drawer");
    logLine(drawerLog, "Dropping widget: ", widget.name, " with ID: ", widget.widgetId);
    model.applyPinToDrawerChange(widget.widgetId, true);
}

std::optional<WidgetModel> WidgetDropDelegate::resolveDraggingItem(const QString &token) const {
    const auto &widget = model.draggingWidget();
    // A token from an earlier drag doesn't match the current widget and resolves to nothing.
    return widget && dragToken(*widget) == token ? widget : std::nullopt;
}

bool WidgetDropDelegate::drop(HomeScreen &home, const WidgetModel &widget, GridPosition cell) {
    if (!goesToDrawer(home.grid, widget, cell)) {
        // The result is a separate grid, so a refusal leaves `home` as it was.
        const auto grid = afterGridDrop(home.grid, widget, dropAnchor(cell, widget.size));
        if (grid)
            home.grid = *grid;
        return grid.has_value();
    }
    if (hasApplication(home.drawer, widget.widgetId))
        return relocateDrawer(home.grid, widget, cell);
    home.drawer += widget;
    return true;
}

// An application that is in the drawer already gets the cell, and the drawer's widget makes room.
bool WidgetDropDelegate::relocateDrawer(WidgetGrid &grid, const WidgetModel &application, GridPosition cell) {
    const PlacedWidget drawer = *findDrawerWidget(grid);
    // The drawer has to go first, because its own cells would block the application. When this
    // function then returns false, the grid lacks the drawer and must not be kept.
    removeWidget(grid, drawer);
    // An application that has a place on the grid is refused, or it would be there twice.
    if (findWidget(grid, application) || !canPlace(grid, cell, application.size))
        return false;
    placeWidget(grid, application, cell);
    // With the drawer at column 0, row 0 and the application dropped at column 1, row 1, the
    // places one step away are outside or blocked. Two rows down is the next to be tried that can
    // fit.
    const auto target = findRelocationTarget(grid, drawer);
    if (target)
        placeWidget(grid, drawer.widget, *target);
    return target.has_value();
}
