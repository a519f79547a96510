#include "ViewModels/Personalize/WidgetDropDelegate.h"

#include "ViewModels/Personalize/PersonalizeViewModel.h"

#include <QPointF>

namespace {

constexpr auto name = "#####-----WidgetDropDelegate----";
constexpr auto drawerLog = "#####---DrawerDropDelegate---";

} // namespace

std::optional<GridPosition> WidgetDropDelegate::gridPosition(QPointF place) {
    constexpr qreal extent = cellSize * gridDimension + spacing * (gridDimension - 1);
    const auto isInside = [](qreal at) { return at >= 0 && at <= extent; };
    const auto index = [](qreal at) {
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
    if (goesToDrawer(*widget, cell))
        return {.isDrawerHovered = !model.isInDrawer(widget->widgetId)};
    return {.highlightedPosition = dropAnchor(cell, widget->size)};
}

bool WidgetDropDelegate::performDrop(const QString &token, GridPosition cell) {
    const auto widget = resolveDraggingItem(token);
    if (!widget || !model.ensureLoaded()) {
        logLine(name, "❌ performDrop without activeDraggingItem target=(", cell.x, ",", cell.y, ")");
        return false;
    }
    logLine(name, "📥 performDrop start target=(", cell.x, ",", cell.y, ") name=", widget->name,
            " type=", widget->widgetType, " token=", token);
    if (!goesToDrawer(*widget, cell))
        return performGridDrop(*widget, dropAnchor(cell, widget->size));
    if (model.isInDrawer(widget->widgetId))
        return relocateDrawer(*widget, cell);
    model.applyPinToDrawerChange(widget->widgetId, true);
    return true;
}

bool WidgetDropDelegate::validateDrawerDrop(const QString &token) const {
    const auto widget = resolveDraggingItem(token);
    return widget && isApplication(*widget) && findDrawerWidget(model.gridWidgets());
}

void WidgetDropDelegate::performDrawerDrop(const QString &token) {
    if (!validateDrawerDrop(token))
        return logLine(drawerLog, "Drop rejected: Invalid widget or not an appWidget");
    const WidgetModel widget = *model.draggingWidget();
    if (model.isInDrawer(widget.widgetId))
        return logLine(drawerLog, "Drop rejected: Widget ", widget.name, " already in drawer");
    logLine(drawerLog, "Dropping widget: ", widget.name, " with ID: ", widget.widgetId);
    model.applyPinToDrawerChange(widget.widgetId, true);
}

std::optional<WidgetModel> WidgetDropDelegate::resolveDraggingItem(const QString &token) const {
    const auto &widget = model.draggingWidget();
    return widget && dragToken(*widget) == token ? widget : std::nullopt;
}

bool WidgetDropDelegate::goesToDrawer(const WidgetModel &widget, GridPosition cell) const {
    return isApplication(widget) && widget.size == WidgetSize::small_1x1 &&
           isCellInDrawerArea(model.gridWidgets(), cell);
}

// An application that the drawer holds already gets the cell, and the drawer gives way.
bool WidgetDropDelegate::relocateDrawer(const WidgetModel &application, GridPosition cell) {
    WidgetGrid grid = model.gridWidgets();
    const PlacedWidget drawer = *findDrawerWidget(grid);
    removeWidget(grid, drawer);
    if (findWidget(grid, application) || !canPlace(grid, cell, application.size))
        return false;
    placeWidget(grid, application, cell);
    const auto target = findRelocationTarget(grid, drawer);
    if (!target)
        return false;
    placeWidget(grid, drawer.widget, *target);
    model.changeGrid(grid);
    return true;
}

bool WidgetDropDelegate::performGridDrop(const WidgetModel &widget, GridPosition anchor) {
    const auto grid = afterGridDrop(model.gridWidgets(), widget, anchor);
    logLine(name, "🧭 performGridDrop name=", widget.name, " drop=(", anchor.x, ",", anchor.y,
            ") didDrop=", grid.has_value());
    if (grid)
        model.changeGrid(*grid);
    else if (!findWidget(model.gridWidgets(), widget)) // a move that is refused says nothing
        model.showNoSpaceToast();
    return grid.has_value();
}
