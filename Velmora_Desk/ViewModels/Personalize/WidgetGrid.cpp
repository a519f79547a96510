/*
 * Computes how widgets lie on a grid of four by four cells: what they cover, where they fit and
 * what a drop does to the others. A widget is stored in its anchor cell, and the other cells it
 * covers are taken but hold no widget; placing and removing keep the two in step. Scans for
 * widgets therefore skip the hidden cells, while the test for free room counts them. A drop is
 * worked out on a copy, so a refusal leaves the caller's grid as it was.
 */
#include "ViewModels/Personalize/WidgetGrid.h"

#include "Base/Text.h"

namespace {

constexpr int cellCount = gridDimension * gridDimension;

// The first of these places at which the widget has room.
std::optional<GridPosition> firstFree(const WidgetGrid &grid, const QList<GridPosition> &anchors, WidgetSize size) {
    // The order of the anchors is the order of preference. They may lie outside the grid, as
    // canPlace turns those down.
    for (const GridPosition anchor : anchors)
        if (canPlace(grid, anchor, size))
            return anchor;
    return std::nullopt;
}

std::optional<PlacedWidget> firstWidget(const WidgetGrid &grid, const auto &matches) {
    for (const PlacedWidget &placed : placedWidgets(grid))
        if (matches(placed.widget))
            return placed;
    return std::nullopt;
}

} // namespace

// The value of the enum is the index, here and in columnsOf, so both lists have to follow its
// order and a new size needs an entry in each.
int rowsOf(WidgetSize size) { return std::array{1, 1, 2, 2}[size_t(size)]; }

int columnsOf(WidgetSize size) { return std::array{1, 2, 2, 4}[size_t(size)]; }

QString sizeText(WidgetSize size) { return QString("%1x%2").arg(rowsOf(size)).arg(columnsOf(size)); }

std::optional<WidgetSize> sizeFromText(const QString &text) {
    for (const WidgetSize size : widgetSizes)
        if (sizeText(size) == text)
            return size;
    return std::nullopt;
}

// Column 1 in row 2 is 4 * 2 + 1 + 1 = 10. Back again, 9 % 4 gives column 1 and 9 / 4 gives row 2.
qint64 cellNumber(GridPosition cell) { return gridDimension * cell.y + cell.x + 1; }

std::optional<GridPosition> cellOfNumber(qint64 number) {
    if (number < 1 || number > cellCount)
        return std::nullopt;
    return GridPosition{int(number - 1) % gridDimension, int(number - 1) / gridDimension};
}

QString dragToken(const WidgetModel &widget) {
    if (widget.widgetType == WidgetType::application || widget.widgetType == WidgetType::rapidTask)
        return widget.widgetType + u':' + QString::number(widget.widgetId);
    // Built-in widgets are told apart by name, as in "widget:Audio1x1Widget", so two copies of one
    // share a token.
    if (widget.widgetType == WidgetType::builtIn)
        return widget.widgetType + u':' + widget.name;
    return uuidText(widget.id);
}

WidgetModel withLastingId(WidgetModel widget, qint64 cell) {
    // A version 5 id is a hash of its text, here for example "widget:Audio1x1Widget1x1@6". The
    // size is in it because both sizes of a rapid task have one token, and the cell keeps copies
    // apart. Any change to this text changes the ids.
    widget.id = QUuid::createUuidV5(QUuid(), dragToken(widget) + sizeText(widget.size) + u'@' + QString::number(cell));
    return widget;
}

QList<GridPosition> footprintCells(GridPosition anchor, WidgetSize size) {
    QList<GridPosition> cells;
    // Cells are cut off at the right and bottom edge but not at the left and top, so a negative
    // anchor would yield negative cells.
    for (int y = anchor.y; y < std::min(anchor.y + rowsOf(size), gridDimension); ++y)
        for (int x = anchor.x; x < std::min(anchor.x + columnsOf(size), gridDimension); ++x)
            cells += {x, y};
    return cells;
}

GridPosition dropAnchor(GridPosition cell, WidgetSize size) {
    // A 2x2 widget over column 3, row 3 gets its anchor at column 2, row 2. Negative values pass
    // through unchanged.
    return {std::min(cell.x, gridDimension - columnsOf(size)), std::min(cell.y, gridDimension - rowsOf(size))};
}

QList<PlacedWidget> placedWidgets(const WidgetGrid &grid) {
    QList<PlacedWidget> placed;
    for (int y = 0; y < gridDimension; ++y)
        for (int x = 0; x < gridDimension; ++x)
            if (grid[y][x] && grid[y][x]->widget)
                placed += {*grid[y][x]->widget, {x, y}};
    return placed;
}

std::optional<PlacedWidget> findWidget(const WidgetGrid &grid, const WidgetModel &widget) {
    // The id goes first, so that with several copies of a widget on the grid the one that is meant
    // is found and not just the first.
    if (const auto itself = firstWidget(grid, [&](const WidgetModel &placed) { return placed.id == widget.id; }))
        return itself;
    return firstWidget(grid,
                       [token = dragToken(widget)](const WidgetModel &placed) { return dragToken(placed) == token; });
}

std::optional<PlacedWidget> findDrawerWidget(const WidgetGrid &grid) { return firstWidget(grid, isDrawer); }

bool isCellInDrawerArea(const WidgetGrid &grid, GridPosition cell) {
    const auto drawer = findDrawerWidget(grid);
    // The area is two by two cells whatever size the drawer's model states.
    return drawer && footprintCells(drawer->anchor, WidgetSize::medium_2x2).contains(cell);
}

QList<PlacedWidget> occupants(const WidgetGrid &grid, const QList<GridPosition> &cells) {
    // Starting from the widgets and not from the cells gives each one once, even if it covers
    // several of the cells. afterGridDrop relies on that when it finds new places for them.
    QList<PlacedWidget> placed = placedWidgets(grid);
    placed.removeIf([&](const PlacedWidget &candidate) {
        return std::ranges::none_of(footprintCells(candidate.anchor, candidate.widget.size),
                                    [&](GridPosition cell) { return cells.contains(cell); });
    });
    return placed;
}

bool canPlace(const WidgetGrid &grid, GridPosition anchor, WidgetSize size) {
    // An anchor that dropAnchor would pull back doesn't fit. These tests have to come before the
    // cells are looked up, since a negative anchor would index outside the array.
    return anchor.x >= 0 && anchor.y >= 0 && dropAnchor(anchor, size) == anchor &&
           std::ranges::none_of(footprintCells(anchor, size),
                                [&](GridPosition cell) { return grid[cell.y][cell.x].has_value(); });
}

std::optional<GridPosition> firstFitPosition(const WidgetGrid &grid, WidgetSize size) {
    QList<GridPosition> all;
    for (int number = 1; number <= cellCount; ++number)
        all += *cellOfNumber(number);
    return firstFree(grid, all, size);
}

std::optional<GridPosition> findRelocationTarget(const WidgetGrid &grid, const PlacedWidget &former) {
    const auto [x, y] = former.anchor;
    QList<GridPosition> near;
    // From column 1, row 1 this tries rows 0 and 2, then columns 0 and 2, and then the same two
    // steps away. Places beyond the edge are passed over by firstFree.
    for (int d = 1; d < gridDimension; ++d)
        near += QList<GridPosition>{{x, y - d}, {x, y + d}, {x - d, y}, {x + d, y}};
    const auto found = firstFree(grid, near, former.widget.size);
    return found ? found : firstFitPosition(grid, former.widget.size);
}

void placeWidget(WidgetGrid &grid, const WidgetModel &widget, GridPosition anchor) {
    // All cells are marked as taken first, which also clears what they held; then the anchor gets
    // the widget. A widget that is covered only in part would leave its other cells behind, so it
    // has to be removed beforehand.
    for (const auto [x, y] : footprintCells(anchor, widget.size))
        grid[y][x] = GridCellContent{};
    grid[anchor.y][anchor.x]->widget = widget;
}

void removeWidget(WidgetGrid &grid, const PlacedWidget &placed) {
    // The cells follow from the size in `placed`, so it has to be the widget as it lies on the
    // grid and not a resized copy.
    for (const auto [x, y] : footprintCells(placed.anchor, placed.widget.size))
        grid[y][x].reset();
}

std::optional<WidgetGrid> afterGridDrop(WidgetGrid grid, const WidgetModel &widget, GridPosition anchor) {
    const auto source = findWidget(grid, widget);
    // The widget is lifted before the search for occupants, or it would be in its own way when it
    // moves by a single cell.
    if (source)
        removeWidget(grid, *source);
    const QList<PlacedWidget> inTheWay = occupants(grid, footprintCells(anchor, widget.size));
    for (const PlacedWidget &occupant : inTheWay)
        removeWidget(grid, occupant);
    // With the occupants gone, this refuses an anchor from which the widget would reach over the
    // edge.
    if (!canPlace(grid, anchor, widget.size))
        return std::nullopt;
    placeWidget(grid, widget, anchor);

    // A widget that makes room gets the place that the dropped one has left, if it fits. In a swap it may go nowhere
    // else.
    for (const PlacedWidget &occupant : inTheWay) {
        // A swap means that an occupant of the same size sits at the very anchor. If it can't go
        // where the dropped widget came from, the drop is refused, while others may move
        // elsewhere.
        const bool isSwap = source && occupant.anchor == anchor && occupant.widget.size == widget.size;
        std::optional<GridPosition> target;
        // Checked anew for each occupant, because the one before may have taken the place. If two
        // small widgets make way for a larger one, the first gets the old anchor and the second is
        // sent to a free place near its own.
        if (source && canPlace(grid, source->anchor, occupant.widget.size))
            target = source->anchor;
        else if (!isSwap)
            target = findRelocationTarget(grid, occupant);
        // One widget without a place is enough to refuse the whole drop; the half-finished copy is
        // thrown away.
        if (!target)
            return std::nullopt;
        placeWidget(grid, occupant.widget, *target);
    }
    return grid;
}
