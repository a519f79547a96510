#pragma once

#include "Models/Widgets.h"

#include <array>

// The device's home grid as a value, and the rules by which widgets lie on it. Every scan goes row by row.

inline constexpr int gridDimension = 4;

struct GridPosition {
    int x = -1; // the column
    int y = -1; // the row
    friend bool operator==(GridPosition, GridPosition) = default;
};

// A cell that is taken: the top-left one of a widget, its anchor, holds it; its other cells are hidden beneath it.
struct GridCellContent {
    std::optional<WidgetModel> widget;
    friend bool operator==(const GridCellContent &, const GridCellContent &) = default;
};

// Row first, then column.
using WidgetGrid = std::array<std::array<std::optional<GridCellContent>, gridDimension>, gridDimension>;

struct PlacedWidget {
    WidgetModel widget;
    GridPosition anchor;
};

namespace WidgetType {
inline constexpr QLatin1StringView builtIn("widget");
inline constexpr QLatin1StringView application("appWidget");
inline constexpr QLatin1StringView rapidTask("rapidWidget");
} // namespace WidgetType

// The drawer is known by its name, whatever its type.
inline constexpr QLatin1StringView drawerName("AppDrawer2x2Widget");
inline bool isDrawer(const WidgetModel &widget) { return widget.name == drawerName; }
inline bool isApplication(const WidgetModel &widget) {
    return widget.widgetType == WidgetType::application && !isDrawer(widget);
}

int rowsOf(WidgetSize size);
int columnsOf(WidgetSize size);
// Rows by columns, such as "2x4".
QString sizeText(WidgetSize size);
std::optional<WidgetSize> sizeFromText(const QString &text);

// Stored layouts number the cells from 1 to 16.
qint64 cellNumber(GridPosition cell);
std::optional<GridPosition> cellOfNumber(qint64 number);

// Identifies the widget while it is dragged and otherwise. A widget on offer and its copy on the grid have the same
// token, and so have both sizes of a rapid task.
QString dragToken(const WidgetModel &widget);

// Gives the widget an id made of its token and its cell, so that it has the same one each time it is read.
WidgetModel withLastingId(WidgetModel widget, qint64 cell = 0);

// The cells that a widget covers at this anchor, without those beyond the grid's edge.
QList<GridPosition> footprintCells(GridPosition anchor, WidgetSize size);
// The anchor for a widget that is held over this cell: pulled back from the right and the bottom edge.
GridPosition dropAnchor(GridPosition cell, WidgetSize size);

QList<PlacedWidget> placedWidgets(const WidgetGrid &grid);
// Finds this very widget, or else the first one with its token.
std::optional<PlacedWidget> findWidget(const WidgetGrid &grid, const WidgetModel &widget);
std::optional<PlacedWidget> findDrawerWidget(const WidgetGrid &grid);
bool isCellInDrawerArea(const WidgetGrid &grid, GridPosition cell);
// The widgets that cover any of the cells.
QList<PlacedWidget> occupants(const WidgetGrid &grid, const QList<GridPosition> &cells);

// Whether all of the footprint is inside the grid and free.
bool canPlace(const WidgetGrid &grid, GridPosition anchor, WidgetSize size);
std::optional<GridPosition> firstFitPosition(const WidgetGrid &grid, WidgetSize size);
// A free place for a widget that has to give way: straight up, down, left or right, the nearest first; else anywhere.
std::optional<GridPosition> findRelocationTarget(const WidgetGrid &grid, const PlacedWidget &former);

// Places the widget, whatever its cells hold.
void placeWidget(WidgetGrid &grid, const WidgetModel &widget, GridPosition anchor);
void removeWidget(WidgetGrid &grid, const PlacedWidget &placed);

// The grid once the widget, new or placed already, has been dropped at `anchor` and those in its way have made room;
// none when they can't.
std::optional<WidgetGrid> afterGridDrop(WidgetGrid grid, const WidgetModel &widget, GridPosition anchor);
